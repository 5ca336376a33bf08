import { expect, test } from '@playwright/test'
import { prepareUser, signIn, watchConsole } from './signIn'

test('a jotting written offline survives a reload and reaches the server once @phone', async ({ page, context }) => {
  const complaints = watchConsole(page)
  await signIn(page, '/notes?seg=timeline&compose=1')
  const field = page.locator('textarea[data-chat-input]')
  await expect(field).toBeFocused()
  await expect(page).toHaveURL(/seg=timeline$/)
  await page.getByRole('button', { name: '此刻的心情' }).click()
  await expect(field).toHaveValue('我现在觉得…')

  await context.setOffline(true)
  await field.fill('地铁口的玉兰开了一半')
  await page.getByTestId('chat-send-button').click()
  await expect(field).toHaveValue('')
  const picture = { name: 'a.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(SEA) }
  await page.getByLabel('选择文件', { exact: true }).setInputFiles(picture)
  await field.fill('起雾了')
  await page.getByTestId('chat-send-button').click()
  const jottings = page.locator('[data-message-id]')
  await expect(jottings).toHaveCount(2)
  await expect(page.getByText('上传中')).toBeVisible()
  // Waits until the jotting is stored: before that, a reload would put its text back into the field.
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).not.toContain('起雾了')

  await context.setOffline(false)
  await page.reload()
  await expect(page.getByText('上传中')).toBeHidden()
  await expect(jottings).toHaveCount(2)
  await expect(jottings.first()).toContainText('地铁口的玉兰开了一半')
  await expect(jottings.last()).toContainText('起雾了')
  await page.reload()
  await expect(jottings).toHaveCount(2)
  expect(complaints).toEqual([])
})

const SEA =
  '<svg xmlns="http://www.w3.org/2000/svg" width="80" height="60"><rect width="80" height="60" fill="#456"/></svg>'

test('loading older jottings does not move the one being read, and only those near the viewport are rendered @desktop', async ({
  page,
}) => {
  const user = await prepareUser(page)
  for (let at = 0; at < 80; at += 1)
    await user.post('/messages/text', { source: 'daily_note', content: `第 ${at} 条。${'\n\n江上起雾了。'.repeat(4)}` })
  // Blocks the sync. It would load all these new jottings at once, so scrolling up would load nothing.
  await page.route('**/messages/since*', (route) => route.abort())
  let letNextPageCome = () => {}
  const isRead = new Promise<void>((resolve) => (letNextPageCome = resolve))
  await page.route('**/messages/recent*offset=49*', async (route) => {
    await isRead
    await route.continue()
  })
  await page.goto('/notes/stream')
  const jotting = (at: number) => page.locator('[data-message-id]').filter({ hasText: `第 ${at} 条。` })
  await expect(jotting(79)).toBeInViewport()

  const list = page.locator('[data-cmp=ChatMessageArea]')
  const topOfList = () => list.evaluate(({ scrollTop }) => scrollTop)
  await list.hover()
  await page.mouse.wheel(0, -10)
  // Jumps to the top by script: a wheel gesture could go on scrolling after the top is reached.
  await list.evaluate((element) => element.scrollTo(0, 0))
  // The first page has 50 of the 80 jottings, so this is the oldest one in the list.
  const read = jotting(30)
  await expect(read).toBeInViewport()
  await expect.poll(topOfList).toBe(0)
  const before = await read.boundingBox()
  letNextPageCome()
  await expect.poll(topOfList).toBeGreaterThan(1000)
  expect((await read.boundingBox())!.y).toBeCloseTo(before!.y, 0)
  expect(await page.locator('[data-message-id]').count()).toBeLessThan(60)

  await page.getByRole('button', { name: '滚动到底部' }).click()
  await expect(jotting(79)).toBeInViewport()
})

test('a jotting being read below an old one keeps its position when those between them are loaded @phone', async ({
  page,
}) => {
  const user = await prepareUser(page)
  const ids: string[] = []
  for (let at = 0; at < 100; at += 1) {
    const content = `第 ${at} 条。${'\n\n江上起雾了。'.repeat(4)}`
    ids.push((await user.post('/messages/text', { source: 'daily_note', content })).id)
  }
  let letThemCome = () => {}
  const isRead = new Promise<void>((resolve) => (letThemCome = resolve))
  await page.route('**/messages/recent*offset=49*', async (route) => {
    await isRead
    await route.continue()
  })
  const isAsked = page.waitForRequest('**/messages/recent*offset=49*')
  await page.goto(`/notes/stream?messageId=${ids[2]}`)
  await isAsked
  const row = (text: string) => page.locator('[data-message-id]').filter({ hasText: text })
  // Waits until the page has scrolled to the linked jotting, which is then highlighted.
  await expect(row('第 2 条。')).toHaveClass(/search-highlight/)
  const read = row('第 52 条。')
  await read.evaluate((element) => element.scrollIntoView())
  const list = page.locator('[data-cmp=ChatMessageArea]')
  const topOfList = () => list.evaluate(({ scrollTop }) => scrollTop)
  const [before, top] = [await read.boundingBox(), await topOfList()]
  letThemCome()
  await expect.poll(topOfList).toBeGreaterThan(top + 1000)
  expect((await read.boundingBox())!.y).toBeCloseTo(before!.y, 0)
})

test('a search result opens its jotting, highlighted and not covered by the header or the composer', async ({
  page,
}) => {
  const user = await prepareUser(page)
  for (let at = 0; at < 70; at += 1)
    await user.post('/messages/text', { source: 'daily_note', content: `第 ${at} 条。${'\n\n江上起雾了。'.repeat(4)}` })
  // On a slow processor, the list is still rendering its rows when the page scrolls to the result. The result must
  // still be visible.
  await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 })
  for (const at of [66, 4]) {
    await page.goto(`/search?tab=note&q=${encodeURIComponent(`第 ${at} 条`)}`)
    await page.getByRole('main').getByText(`第 ${at} 条。`).first().click()
    const hit = page.locator('[data-message-id]').filter({ hasText: `第 ${at} 条。` })
    await expect(hit).toHaveClass(/search-highlight/)
    await expect(hit).toBeInViewport({ ratio: 0.9 })
    const [row, field] = [await hit.boundingBox(), await page.locator('textarea[data-chat-input]').boundingBox()]
    expect(row!.y).toBeGreaterThan(50)
    expect(row!.y + row!.height).toBeLessThan(field!.y)
  }
})

test('a link to a message of the chat opens the chat at that message @phone', async ({ page }) => {
  const user = await prepareUser(page)
  const { id } = await user.post('/messages/text', { source: 'chat', content: '明天去看江' })
  await page.goto(`/notes/stream?messageId=${id}`)
  await expect(page.locator(`[data-message-id="${id}"]`)).toHaveClass(/search-highlight/)
  await expect(page).toHaveURL('/')
})
