import { test } from '@playwright/test'
import type { EncryptionWindow } from './encryption/main'
import { report } from './figures'
import { servePage } from './servePage'

test('encrypting a file takes hardly longer than reading it and calling Web Crypto', async ({ page }) => {
  test.slow()
  const { url, stop } = await servePage('encryption')
  await page.goto(url)
  const runs: { app: number; bare: number }[] = []
  for (let run = 0; run < 9; run += 1)
    runs.push(await page.evaluate(() => (window as unknown as EncryptionWindow).encrypt(256)))
  stop()
  // Only the fastest runs are compared. Both methods use several CPU cores, so other programs on this machine disturb
  // them more than the load shows.
  const fastest = (kind: 'app' | 'bare') => Math.min(...runs.map((times) => times[kind]))
  report('encrypting 256 MB, against bare Web Crypto', fastest('app') / fastest('bare'), 1.3, 'times')
})
