import { expect, test } from '@playwright/test'
import { readDevice } from './readDevice'
import { newPhone, prepareUser, signIn, signInByCode, stopReply, watchConsole } from './signIn'

test('sign in, ask, stop, ask again, reload offline, read @phone', async ({ page, context }) => {
  const complaints = watchConsole(page)
  await page.goto('/')
  await expect(page).toHaveURL(/\/login\?next=%2F$/)
  await signInByCode(page)

  const field = page.locator('textarea[data-chat-input]')
  await field.fill('#slow')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByText('正在回复')).toBeVisible()
  await stopReply(page)

  await field.fill('今天想写点什么')
  await page.getByTestId('chat-attach-button').tap()
  await expect(page.getByRole('button', { name: '相册' })).toBeInViewport()
  // Closes the attachment menu and sends the text.
  await page.getByRole('button', { name: '发送消息' }).tap()
  const question = page.locator('[data-message-id]', { hasText: '今天想写点什么' })
  await expect(question).toHaveCount(1)
  const answer = page.locator('[data-message-id]').last()
  await expect(page.getByRole('button', { name: '停止回复' })).toBeHidden({ timeout: 15_000 })
  const words = (await answer.innerText()).trim()
  expect(words.length).toBeGreaterThan(3)
  await expect.poll(() => readDevice(page)).toContain(words)

  expect(complaints).toEqual([])

  // Imitates the phone app without a connection: its pages are on the device, and only requests to the API fail.
  await context.route('**/api/**', (route) => route.abort('internetdisconnected'))
  await page.reload()
  await expect(question).toBeVisible()
  await expect(page.locator('[data-message-id]', { hasText: words })).toBeVisible()
})

test('a message that never reached the server comes back to the field @desktop', async ({ page }) => {
  await signIn(page)
  const field = page.locator('textarea[data-chat-input]')
  await field.fill('#break-before')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByText('发送失败，内容已保留在输入框')).toBeVisible()
  await expect(field).toHaveValue('#break-before')
})

test('a stopped reply is still below its question after a reload, and can be requested again @phone', async ({
  page,
}) => {
  await signIn(page)
  const field = page.locator('textarea[data-chat-input]')
  // This reply lasts half a minute, because only a running reply can be stopped.
  await field.fill('#long 60000')
  await page.getByRole('button', { name: '发送消息' }).click()
  const answer = page.locator('[data-message-id^="bot-temp-"]')
  await expect(answer).toContainText('第 1 段')
  await stopReply(page)
  const anew = page.getByRole('button', { name: '重新生成' })
  await expect(anew).toBeVisible()
  await expect.poll(() => readDevice(page)).toContain('"error":true')
  await page.reload()
  await expect(anew).toBeVisible()
  await anew.click()
  await stopReply(page)
  await expect(page.getByLabel('助理')).toHaveCount(1)
})

test('a long answer is visible at once after a reload and in a new tab, and does not move', async ({ page }) => {
  await signIn(page, '/', newPhone(), { withPicture: true })
  const field = page.locator('textarea[data-chat-input]')
  await field.fill('#help')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByRole('button', { name: '停止回复' })).toBeVisible()
  await expect(page.getByRole('button', { name: '停止回复' })).toBeHidden()
  await expect.poll(() => readDevice(page)).toContain('列出所有口令')

  /** Records the position of the answer in every painted frame, for one second after it has appeared. */
  const watch = () => {
    const tops: number[] = []
    Object.assign(window, { tops })
    let until = Infinity
    const look = () => {
      // Until the app has rendered, a saved picture of the page is shown. The answer must already be at the same place
      // in that picture.
      const words = [...document.querySelectorAll('li')].find((li) => li.textContent?.includes('列出所有口令'))
      if (words) {
        until = Math.min(until, performance.now() + 1_000)
        tops.push(Math.round(words.getBoundingClientRect().top))
      }
      if (performance.now() < until) requestAnimationFrame(() => setTimeout(look))
      else Object.assign(window, { hasWatched: true })
    }
    look()
  }
  const places = async (tab: typeof page) => {
    await tab.waitForFunction(() => 'hasWatched' in window)
    return tab.evaluate(() => [...new Set((window as unknown as { tops: number[] }).tops)])
  }
  await page.context().addInitScript(watch)
  await page.reload()
  const other = await page.context().newPage()
  await other.goto('/')
  for (const tab of [page, other]) {
    const tops = await places(tab)
    expect(tops).toHaveLength(1)
    expect(tops[0]).toBeGreaterThan(0)
    expect(tops[0]).toBeLessThan(800)
  }
})

test('when the width of the window changes, a chat stays at its end or at the words that are being read @phone', async ({
  page,
}) => {
  await signIn(page)
  await page.locator('textarea[data-chat-input]').fill('#help')
  await page.getByRole('button', { name: '发送消息' }).click()
  const last = page.getByRole('listitem').filter({ hasText: '#refuse' })
  await expect(last).toBeInViewport()
  await page.setViewportSize({ width: 768, height: 844 })
  await expect(page.getByRole('link', { name: '记忆' }).first()).toBeVisible()
  await expect(last).toBeInViewport()

  const line = page.getByRole('listitem').filter({ hasText: '#markdown' })
  // Scrolls a little with the mouse wheel first. After a scroll by script alone, the app could return to the end.
  await last.hover()
  await page.mouse.wheel(0, -1)
  await line.evaluate((element) => element.scrollIntoView({ block: 'center' }))
  // Waits until the app has saved the new scroll position. It does so shortly after the scrolling has stopped.
  await page.waitForTimeout(1_000)
  await page.setViewportSize({ width: 390, height: 844 })
  await expect(page.getByRole('link', { name: '记忆' }).first()).toBeVisible()
  await expect(line).toBeInViewport()
  await expect(last).not.toBeInViewport()
})

test('from an old message the user can jump to the end, or scroll there without missing a message @phone', async ({
  page,
}) => {
  const user = await prepareUser(page)
  // When the app is opened for the first time on a day, the chat scrolls to the start of that day. This must not happen
  // below, so the app is opened once here.
  await page.goto('/')
  await expect(page.getByRole('button', { name: '写随记' })).toBeVisible()
  const ids: string[] = []
  for (let count = 0; count < 90; count += 1) {
    const said = { content: `第 ${count} 句话`, source: 'chat', sessionId: 'chat' }
    ids.push((await user.post('/messages/text', said)).id)
  }
  await page.goto(`/?messageId=${ids[20]}`)
  const said = (count: number) => page.getByText(`第 ${count} 句话`, { exact: true })
  await expect(said(20)).toBeInViewport()
  // The newest message may be loaded by now or not. The button must lead to it in both cases.
  await expect(said(89)).not.toBeInViewport()
  const toEnd = page.getByRole('button', { name: '滚动到底部' })
  await toEnd.click()
  await expect(said(89)).toBeInViewport()

  await page.goto(`/?messageId=${ids[20]}`)
  await expect(said(20)).toBeInViewport()
  await said(20).hover()
  await expect(async () => {
    await page.mouse.wheel(0, 500)
    await expect(said(89)).toBeInViewport({ timeout: 100 })
  }).toPass({ intervals: [50] })
  const shown = await page
    .locator('[data-message-id]:visible')
    .evaluateAll((rows) => rows.map((row) => (row as HTMLElement).dataset.messageId))
  expect(shown).toEqual(ids.slice(ids.indexOf(shown[0]!)))
})

test('a new device stays at the old message that a link leads to @phone', async ({ page }) => {
  const user = await prepareUser(page)
  const ids: string[] = []
  for (let count = 0; count < 70; count += 1) {
    const said = { content: `第 ${count} 句话`, source: 'chat', sessionId: 'chat' }
    ids.push((await user.post('/messages/text', said)).id)
  }
  await page.goto(`/?messageId=${ids[4]}`)
  const marked = page.locator('.search-highlight')
  await expect(marked).toBeInViewport()
  await expect(marked).toBeHidden()
  await expect(page.getByText('第 4 句话', { exact: true })).toBeInViewport()
})

test('a user who has scrolled to the top during a reply can read older messages when it has ended @phone', async ({
  page,
}) => {
  const phone = newPhone()
  await prepareUser(page, phone)
  const said = { type: 'text', role: 'user', source: 'chat', sessionId: 'chat' }
  // These messages are from yesterday. The app loads all messages of today at once, so scrolling up would load nothing.
  const records = Array.from({ length: 90 }, (_, count) => {
    const createdAt = new Date(Date.now() - 86_400_000 + count * 1_000).toISOString()
    return { ...said, content: `第 ${count} 句话`, createdAt, timestamp: createdAt }
  })
  await page.request.post('/api/_test/records', { data: { phone, table: 'messages', records } })
  await page.goto('/')
  // Waits until the chat is loaded. Otherwise it would scroll to its end later, while the test scrolls up.
  await expect(page.getByText('第 89 句话', { exact: true })).toBeVisible()
  await page.locator('textarea[data-chat-input]').fill('#long 60000')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.locator('[data-message-id^="bot-temp-"]')).toContainText('第 1 段')
  const rows = page.locator('[data-message-id]')
  await rows.last().hover()
  await expect(async () => {
    await page.mouse.wheel(0, -2_000)
    expect(await page.locator('[data-cmp="ChatMessageArea"]').evaluate((list) => list.scrollTop)).toBe(0)
  }).toPass({ intervals: [50] })
  // It varies how many older messages are loaded by now, so they are counted. No more are loaded until the reply has
  // ended.
  const count = await rows.count()
  const first = page.locator(`[data-message-id="${await rows.first().getAttribute('data-message-id')}"]`)
  await stopReply(page)
  await expect.poll(() => rows.count()).toBeGreaterThan(count + 10)
  await expect(first).toBeInViewport()
})
