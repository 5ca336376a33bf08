import { expect, test } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

test('an option is chosen with one tap, a proposal is approved, and both are still settled after a reload @phone', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  await signIn(page)
  const say = async (text: string) => {
    await page.locator('textarea[data-chat-input]').fill(text)
    await page.getByRole('button', { name: '发送消息' }).click()
  }
  await say('#ui')
  // The app ignores options while a reply is running. This waits for the like button, which appears when the reply has
  // ended.
  await expect(page.getByRole('button', { name: '点赞' })).toBeVisible()
  const option = page.getByRole('button', { name: '先散步' })
  await option.click()
  await expect(page.getByRole('button', { name: '已发送：先散步' })).toBeVisible()
  const answers = page.locator('[data-message-id]').getByText('先散步', { exact: true })
  await expect(answers).toHaveCount(1)
  await expect(page.getByRole('button', { name: '停止回复' })).toBeHidden({ timeout: 15_000 })

  await say('#approve todo')
  await expect(page.getByText(/^买回程的车票 · /)).toBeVisible()
  await page.getByRole('button', { name: '确认创建（2）' }).click()
  await expect(page.getByText('此提案已处理')).toBeVisible()
  await expect(page.getByRole('button', { name: '停止回复' })).toBeHidden({ timeout: 15_000 })

  await page.reload()
  await expect(page.getByText('此提案已处理')).toBeVisible()
  await expect(page.getByRole('button', { name: '已发送：先散步' })).toBeDisabled()
  await expect(answers).toHaveCount(1)
  await page.goto('/goals?seg=todos')
  await expect(page.getByText('买回程的车票')).toBeVisible()
  expect(complaints).toEqual([])
})
