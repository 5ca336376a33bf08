import { expect, test, type Locator } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

/** Opens the menu of a message, by a long press or a right click. */
async function openMenu(message: Locator, isTouch: boolean): Promise<Locator> {
  const page = message.page()
  const words = message.locator('.chat-md').first()
  if (isTouch) {
    // Waits until the message has stopped moving.
    await words.click({ trial: true })
    const { x, y } = (await words.boundingBox())!
    const session = await page.context().newCDPSession(page)
    const touch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints })
    await touch('touchStart', [{ x: x + 20, y: y + 12 }])
    await expect(page.getByRole('toolbar', { name: '消息操作' })).toBeVisible()
    await touch('touchEnd', [])
  } else await words.click({ button: 'right' })
  return page.getByRole('toolbar', { name: '消息操作' })
}

test('a message is quoted, and saved as a jotting that can be opened from the chat', async ({ page, hasTouch }) => {
  const complaints = watchConsole(page)
  await signIn(page)
  const field = page.locator('textarea[data-chat-input]')
  await field.fill('江边起雾了，登录密码：Hunter2secret!')
  await page.getByRole('button', { name: '发送消息' }).click()
  const question = page.locator('[data-message-id]', { hasText: '江边起雾了' }).first()
  await expect(page.getByRole('button', { name: '点赞' })).toBeVisible()

  await (await openMenu(question, hasTouch)).getByRole('button', { name: '引用' }).click()
  await expect(page.getByTestId('chat-input-quote-banner')).toHaveText('江边起雾了，登录密码：*****')
  await page.getByRole('button', { name: '取消引用' }).click()

  await (await openMenu(question, hasTouch)).getByRole('button', { name: '存为随记' }).click()
  await page.getByRole('button', { name: '打开原文' }).click()
  await expect(page.locator('.search-highlight', { hasText: '江边起雾了' })).toBeVisible()
  await expect(page).toHaveURL(/\/notes\/stream$/)
  expect(complaints).toEqual([])
})

test('a message is shared by a public link, until the user revokes the link @desktop', async ({
  page,
  hasTouch,
  browser,
}) => {
  await signIn(page)
  await page.locator('textarea[data-chat-input]').fill('周日想带爸妈去湖边')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByRole('button', { name: '点赞' })).toBeVisible()
  const question = page.locator('[data-message-id]', { hasText: '周日想带爸妈去湖边' }).first()
  await (await openMenu(question, hasTouch)).getByRole('button', { name: '分享' }).click()
  await expect(page.getByText('已选 1 条', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: '取消', exact: true }).click()
  await expect(page.getByRole('heading', { name: '选择对话' })).toBeHidden()
  await (await openMenu(question, hasTouch)).getByRole('button', { name: '分享' }).click()
  await page.getByRole('toolbar', { name: '分享对话' }).getByRole('button', { name: '分享' }).click()
  await page.getByRole('button', { name: '生成公开链接' }).click()
  const link = await page.getByText(/share\/message\?token=/).innerText()

  const visitor = await browser.newPage()
  await visitor.goto(link)
  await expect(visitor.getByRole('article')).toContainText('周日想带爸妈去湖边')
  await page.getByRole('button', { name: '取消公开' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await visitor.reload()
  await expect(visitor.getByText('分享已失效或不存在')).toBeVisible()
  await visitor.close()
})

test('the first click after typing counts, although it hides the reply suggestions @desktop', async ({ page }) => {
  await signIn(page)
  const field = page.locator('textarea[data-chat-input]')
  await field.fill('你好')
  await field.press('Enter')
  const suggestions = page.getByRole('group', { name: '回复建议' })
  await expect(suggestions).toBeVisible()
  // Holds the mouse button for a moment, as users do. If the reply suggestions disappeared meanwhile, the like button
  // would move away from the mouse.
  const like = page.getByRole('button', { name: '点赞' }).last()
  await like.click({ delay: 120 })
  await expect(like).toHaveAttribute('aria-pressed', 'true')
  await expect(suggestions).toBeHidden()

  await field.focus()
  await expect(suggestions).toBeVisible()
  await page.getByText('你好', { exact: true }).dblclick({ delay: 60 })
  await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe('你好')
})
