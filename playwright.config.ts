import { defineConfig, devices } from '@playwright/test'
import { findBrowser } from './tools/browser.ts'

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: '75%', // each browser keeps more than one processor busy
  // A busy machine is slow, not wrong: one of the journeys loads its page eleven times.
  timeout: 180_000,
  expect: { timeout: 15_000 },
  forbidOnly: !!process.env.CI,
  // A shared machine may stand still for seconds. The report names such a journey as flaky.
  retries: process.env.CI ? 1 : 0,
  use: {
    baseURL: process.env.LOCAL_SERVER,
    launchOptions: { executablePath: findBrowser() },
    locale: 'zh-CN',
    reducedMotion: 'reduce', // nothing moves away under a click
    screenshot: 'only-on-failure', // a trace would take a quarter of the time; `--trace on` records one
  },
  projects: [
    // A journey that width does not matter to has the tag of one of the two.
    { name: 'phone', grepInvert: /@desktop\b/, use: { ...devices['Pixel 7'], viewport: { width: 390, height: 844 } } },
    { name: 'desktop', grepInvert: /@phone\b/, use: { viewport: { width: 1440, height: 900 } } },
    { name: 'bench', testDir: 'bench', use: { launchOptions: { executablePath: findBrowser({ isWhole: true }) } } },
  ],
  webServer: {
    command: 'node --import tsx server/main.ts',
    env: { PORT: '0', DATA_FOLDER: 'test-results/data', TEST_SWITCH: '1' },
    wait: { stdout: /(?<local_server>http:\S+)/ }, // sets LOCAL_SERVER
  },
})
