import { execSync } from 'node:child_process'
import { defineConfig, devices } from '@playwright/test'

const chromium = process.env.CHROMIUM || execSync('which chromium google-chrome | head -1').toString().trim()

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  forbidOnly: !!process.env.CI,
  use: {
    baseURL: process.env.LOCAL_SERVER,
    launchOptions: { executablePath: chromium },
    locale: 'zh-CN',
    trace: 'retain-on-failure',
  },
  projects: [
    { name: 'phone', use: { ...devices['Pixel 7'], viewport: { width: 390, height: 844 } } },
    { name: 'desktop', use: { viewport: { width: 1440, height: 900 } } },
    { name: 'bench', testDir: 'bench', use: { trace: 'off' } },
  ],
  webServer: {
    command: 'node --import tsx server/main.ts',
    env: { PORT: '0', DATA_FOLDER: 'test-results/data', TEST_SWITCH: '1' },
    wait: { stdout: /(?<local_server>http:\S+)/ }, // sets LOCAL_SERVER
  },
})
