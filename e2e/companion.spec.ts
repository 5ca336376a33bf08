import { expect, test } from '@playwright/test'
import { signIn } from './signIn'

test('the companion appears when the user types, gives way to suggestions, and offers ideas for a message @desktop', async ({
  page,
}) => {
  await signIn(page)
  const field = page.locator('textarea[data-chat-input]')
  const figure = page.locator('.companion-stage')
  await field.fill('你好')
  await expect(figure).toHaveAttribute('data-up', 'true')
  await page.getByRole('button', { name: '发送消息' }).click()

  const suggestions = page.getByRole('group', { name: '回复建议' })
  await expect(suggestions).toBeAttached({ timeout: 15_000 })
  await field.focus()
  await expect(suggestions).toBeVisible()
  await page.keyboard.press('ArrowDown')
  await expect(suggestions.getByRole('button').first()).toBeFocused()
  await page.keyboard.press('ArrowUp')
  await expect(field).toBeFocused()
  await field.blur()
  await expect(suggestions).toBeHidden()

  await page.getByRole('button', { name: '灵感：让岚汐来指引你' }).click()
  await page.getByRole('button', { name: '今天吃什么，帮你配' }).click()
  await expect(field).toHaveValue(/^帮我配一顿今天吃得舒服的饭/)
  await expect(field).toBeFocused()

  await page.goto('/?sessionId=goal-create')
  await page.getByRole('button', { name: '灵感：让岚汐来指引你' }).click()
  await expect(page.getByRole('button', { name: '今天吃什么，帮你配' })).toBeVisible()
})

test('on another page the companion shows a hint, and offers ideas for that page @phone', async ({ page }) => {
  await signIn(page)
  await page.goto('/goals?seg=goals')
  const hint = page.getByRole('status').filter({ hasText: '想做到什么？' })
  await expect(hint).toBeVisible()
  await page.getByRole('button', { name: '灵感：让岚汐来指引你' }).click()
  await expect(hint).toBeHidden()
  await page.getByRole('button', { name: /^AI 定目标/ }).click()
  await expect(page.getByRole('textbox')).toHaveValue(/^我想把一个愿望变成可衡量的目标。/)
})
