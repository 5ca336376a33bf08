import { defineConfig, devices } from '@playwright/test'
import { findBrowser } from './tools/browser.ts'

export default defineConfig({
  // A machine that does much else at once may miss a moment; what is broken fails twice.
  retries: process.env.CI ? 1 : 0,
  testDir: 'e2e',
  fullyParallel: true,
  // A busy machine is slow, not wrong.
  timeout: 60_000,
  expect: { timeout: 15_000 },
  forbidOnly: !!process.env.CI,
  use: {
    baseURL: process.env.LOCAL_SERVER,
    // Without a graphics card these take half the time: the browser would imitate one.
    launchOptions: { executablePath: findBrowser(), args: ['--disable-gpu', '--disable-software-rasterizer'] },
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
