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
  // Other programs on this machine can slow down single runs a lot, because both methods use several CPU cores. So only
  // the fastest runs are compared.
  const fastest = (kind: 'app' | 'bare') => Math.min(...runs.map((times) => times[kind]))
  report('encrypting 256 MB, against bare Web Crypto', fastest('app') / fastest('bare'), 1.3, 'times')
})
