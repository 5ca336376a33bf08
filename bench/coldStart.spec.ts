import { expect, test, type BrowserContext, type Page } from '@playwright/test'
import { signIn } from '../e2e/signIn'
import { servePage } from './servePage'

/** A slow mobile link and a processor four times slower than this one. */
async function slowDown(context: BrowserContext, page: Page): Promise<void> {
  const session = await context.newCDPSession(page)
  await session.send('Network.enable')
  await session.send('Network.clearBrowserCache')
  await session.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 150,
    downloadThroughput: (1.6 * 1024 * 1024) / 8,
    uploadThroughput: (750 * 1024) / 8,
  })
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
}

async function timeUntil(page: Page, url: string, selector: string): Promise<number> {
  const start = Date.now()
  await page.goto(url, { waitUntil: 'commit' })
  await page.locator(selector).first().waitFor()
  return Date.now() - start
}

test('on a slow phone the chat is readable within twice the time of an empty page', async ({ browser, baseURL }) => {
  test.slow()
  const { url, stop } = await servePage('emptyPage')
  const phone = { viewport: { width: 390, height: 844 }, baseURL }
  const times: { empty: number; chat: number }[] = []
  for (let round = 0; round < 3; round += 1) {
    const context = await browser.newContext(phone)
    const page = await context.newPage()
    await signIn(page)
    await page.locator('textarea[data-chat-input]').fill('你好')
    await page.getByRole('button', { name: '发送消息' }).click()
    await expect(page.getByRole('button', { name: '停止回复' })).toBeVisible()
    await expect(page.getByRole('button', { name: '停止回复' })).toBeHidden({ timeout: 15_000 })
    await page.waitForTimeout(2_000)
    await slowDown(context, page)
    const empty = await timeUntil(page, url, '[data-ready]')
    const chat = await timeUntil(page, '/', 'text=你好 >> visible=true')
    times.push({ empty, chat })
    await context.close()
  }
  stop()
  const median = (of: 'empty' | 'chat') => times.map((time) => time[of]).sort((a, b) => a - b)[1]!
  console.log(`cold start on a slow phone: chat ${median('chat')} ms, empty page ${median('empty')} ms`)
  expect(median('chat')).toBeLessThanOrEqual(2 * median('empty'))
})
