import { expect, test } from '@playwright/test'
import { prepareUser, today } from './signIn'

const DAY_MS = 86_400_000
const oldDay = today()
const newDay = new Date(Date.parse(`${oldDay}T12:00`) + DAY_MS).toLocaleDateString('sv')

test.beforeEach(({ page }) => page.clock.install({ time: new Date(`${oldDay}T23:58`) }))

test('a todo added after midnight, to a list opened before it, belongs to the new day', async ({ page }) => {
  const user = await prepareUser(page)
  await page.goto('/goals?seg=todos')
  await expect(page.getByText('今天还没有待办')).toBeVisible()
  await page.clock.fastForward('03:00')
  await page.getByRole('button', { name: '新建待办' }).click()
  await page.getByRole('dialog').getByLabel('标题').fill('给绿萝换水')
  await page.getByRole('button', { name: '创建' }).click()
  await expect(page.getByRole('listitem').filter({ hasText: '给绿萝换水' })).toBeVisible()
  const days = async () => (await user.get<{ date: string }[]>('/todos')).map(({ date }) => date.slice(0, 10))
  await expect.poll(days).toEqual([newDay])
})

test('an empty diary page left open overnight changes to the new day and keeps the focus in its text', async ({
  page,
}) => {
  const user = await prepareUser(page)
  await page.goto('/create-diary')
  const text = page.getByRole('textbox', { name: '日记正文' })
  await text.click()
  await page.clock.fastForward('03:00')
  await expect(page.getByText(/^今天 周. 00:0\d$/)).toBeVisible()
  await expect(text).toBeFocused()
  await page.keyboard.type('早上江边起雾')
  await page.getByRole('button', { name: '完成' }).click()
  const written = async () => {
    const { data } = await user.get<{ data: { content: string; date: string }[] }>('/diaries')
    return data.map(({ content, date }) => `${date.slice(0, 10)} ${content}`)
  }
  await expect.poll(written).toEqual([`${newDay} 早上江边起雾`])
})

test('a jotting written after midnight on a page opened the day before belongs to that day @phone', async ({
  page,
}) => {
  await prepareUser(page)
  await page.goto('/create-diary?view=notes')
  const field = page.locator('textarea[data-chat-input]')
  await field.fill('半夜')
  await page.clock.fastForward('03:00')
  await expect(field).toHaveValue('半夜')
  await field.fill('半夜雨停了')
  const saved = page.waitForResponse(
    (answer) => answer.request().method() === 'POST' && /notes|text$/.test(answer.url()),
  )
  await page.getByTestId('chat-send-button').click()
  await saved
  const jotting = page.locator('[data-message-id]').filter({ hasText: '半夜雨停了' })
  await expect(jotting).toBeVisible()
  await page.goto(`/create-diary?view=notes&date=${oldDay}`)
  await expect(jotting).toBeVisible()
})
