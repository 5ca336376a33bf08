import { expect, test, type Page } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

async function ask(page: Page, text: string) {
  await page.locator('textarea').first().fill(text)
  await page.getByTestId('chat-send-button').click()
}

test('a proposed change happens once, a habit is checked in from its reminder, and both are kept after a reload @desktop', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  await signIn(page)
  await ask(page, '#card goal-change')
  await page.getByRole('button', { name: '确定' }).dblclick()
  await expect(page.getByText('已移除 1 条', { exact: true })).toBeVisible()
  await ask(page, '#notice habit_reminder 23')
  await expect(page.getByText('通知已经送到了。').first()).toBeVisible()
  await page.reload()
  await page.getByRole('button', { name: '早睡：打卡' }).dblclick()
  await expect(page.getByText('打卡成功，获得 5 积分')).toHaveCount(1)
  await page.reload()
  await expect(page.getByText('已打卡', { exact: true })).toBeVisible()
  await expect(page.getByText('已移除 1 条', { exact: true }).or(page.getByText('已确认移除'))).toBeVisible()
  expect(complaints).toEqual([])
})
