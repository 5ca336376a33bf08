/*
 * Streams text into a reply at two lengths and compares the median steps. The budget at 50,000
 * characters is twice the time measured at 5,000, so a cost that grows with the length shows on
 * any machine.
 */
import { test } from '@playwright/test'
import { median, report } from './figures'
import type { GrowingReplyWindow } from './growingReply/main'
import { servePage } from './servePage'

test('a step of a reply takes as long at 50,000 characters as at 5,000', async ({ page }) => {
  test.slow()
  const { url, stop } = await servePage('growingReply')
  await page.goto(url)
  const stepAt = async (length: number) =>
    median(await page.evaluate((around) => (window as unknown as GrowingReplyWindow).stepsAt(around), length))
  const short = await stepAt(5_000)
  const long = await stepAt(50_000)
  stop()
  report('streamed step at 5,000 characters', short, 8)
  report('streamed step at 50,000 characters', long, 2 * short)
})
