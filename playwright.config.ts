import { defineConfig, devices } from '@playwright/test'
import { findBrowser } from './tools/browser.ts'

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: '75%', // each browser uses more than one CPU core
  // Long enough for a busy machine: one of the tests loads its page eleven times.
  timeout: 180_000,
  expect: { timeout: 15_000 },
  forbidOnly: !!process.env.CI,
  // CI machines may stall for some seconds. The report lists a test that passes only at the second try as flaky.
  retries: process.env.CI ? 1 : 0,
  use: {
    baseURL: process.env.LOCAL_SERVER,
    launchOptions: { executablePath: findBrowser() },
    locale: 'zh-CN',
    reducedMotion: 'reduce', // otherwise an element could move away during a click
    screenshot: 'only-on-failure', // traces would take a quarter of the test time; `--trace on` records them
  },
  projects: [
    // A test for which the width doesn't matter has the tag @phone or @desktop, and runs only in that project.
    { name: 'phone', grepInvert: /@desktop\b/, use: { ...devices['Pixel 7'], viewport: { width: 390, height: 844 } } },
    { name: 'desktop', grepInvert: /@phone\b/, use: { viewport: { width: 1440, height: 900 } } },
    { name: 'bench', testDir: 'bench', use: { launchOptions: { executablePath: findBrowser({ isWhole: true }) } } },
  ],
  webServer: {
    command: 'node --import tsx server/main.ts',
    env: { PORT: '0', DATA_FOLDER: 'test-results/data', TEST_SWITCH: '1' },
    wait: { stdout: /(?<local_server>http:\S+)/ }, // sets the environment variable LOCAL_SERVER, which `baseURL` reads
  },
})
