import { expect, test, type Page } from '@playwright/test'
import { signIn, today } from './signIn'

// Else a desktop browser is asked for them before the first focus.
test.use({ permissions: ['notifications'] })

/** What the next key reaches, as a screen reader names it. */
const focused = (page: Page) => page.locator(':focus')

test('one asks, stops the answer and quotes it without a mouse @desktop', async ({ page }) => {
  await signIn(page)
  const field = page.locator('[data-page="home"] textarea[data-chat-input]')
  await expect(field).toBeFocused()
  await page.keyboard.type('#long')
  await page.keyboard.press('Enter')
  const stop = page.getByRole('button', { name: '停止回复' })
  await expect(stop).toBeVisible()
  await stop.focus()
  // A press that follows the sending at once belongs to it.
  await page.waitForTimeout(400)
  await page.keyboard.press('Enter')
  await expect(stop).toBeHidden()
  await expect(field).toBeFocused()

  const messages = page.locator('[data-message-stop]')
  await messages.last().focus()
  await page.keyboard.press('ArrowUp')
  await expect(messages.nth(-2)).toBeFocused()
  await page.keyboard.press('Enter')
  const actions = page.getByRole('toolbar', { name: '消息操作' })
  await expect(actions.getByRole('button').first()).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(messages.nth(-2)).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(actions.getByRole('button', { name: '引用' })).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(field).toBeFocused()
})

test('a todo is ticked, deleted after a question, and focused on without a mouse @desktop', async ({ page }) => {
  const user = await signIn(page, '/todos')
  await user.post('/todos', { title: '给绿萝换水', date: today() })
  await page.reload()
  const box = page.getByRole('checkbox', { name: '标记完成：给绿萝换水' })
  await box.focus()
  await page.keyboard.press('Space')
  await expect(page.getByRole('checkbox', { name: '取消完成：给绿萝换水' })).toBeFocused()

  await page.getByRole('button', { name: '批量删除' }).press('Enter')
  await expect(page.getByRole('button', { name: '全选' })).toBeFocused()
  await page.getByRole('button', { name: '取消', exact: true }).press('Enter')
  await expect(page.getByRole('button', { name: '批量删除' })).toBeFocused()

  await page.getByText('给绿萝换水').click({ button: 'right' })
  await page.getByRole('menuitem', { name: '删除' }).press('Enter')
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).press('Enter')
  await expect(page.getByText('给绿萝换水')).toBeVisible()

  await page.goto('/focus')
  await page.getByRole('button', { name: '开始', exact: true }).press('Enter')
  for (const label of ['暂停', '继续', '暂停']) {
    await expect(focused(page)).toHaveText(label)
    await page.keyboard.press('Enter')
  }
  await page.getByRole('button', { name: '结束', exact: true }).press('Enter')
  await expect(focused(page)).toHaveText('开始')
})
