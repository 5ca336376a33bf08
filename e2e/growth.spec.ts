import { expect, test } from '@playwright/test'
import { prepareUser, signIn, signInByCode } from './signIn'

test('an invitation link opened without an account counts for both users after the sign-up @phone', async ({
  page,
  browser,
}) => {
  const inviter = await prepareUser(await browser.newPage({ baseURL: test.info().project.use.baseURL }))
  const { inviteCode } = await inviter.get<{ inviteCode: string }>('/share/invite-code')
  await page.goto(`/invite?code=${inviteCode.toLowerCase()}`)
  await signInByCode(page)
  await expect.poll(() => inviter.get('/share/invite-records')).toHaveLength(1)
  await page.goto('/membership/credits')
  await expect(page.getByTestId('credit-batch-row').filter({ hasText: '接受邀请' })).toContainText('已用 0 / 1000')
  await page.goto('/invite')
  await page.getByLabel('好友的邀请码').fill(inviteCode)
  await page.getByRole('button', { name: '绑定' }).click()
  await expect(page.getByText('已被邀请过')).toBeVisible()
})

test('a check-in and a chat are listed in the credit history, which can also be read offline @phone', async ({
  page,
  context,
}) => {
  const user = await signIn(page, '/checkin')
  await page.getByRole('button', { name: '打卡', exact: true }).click()
  await expect(page.getByText('今日已打卡')).toBeVisible()
  await page.goto('/')
  await page.locator('textarea').first().fill('#lock 训练')
  await page.getByTestId('chat-send-button').click()
  await expect.poll(() => user.get('/subscriptions/usage')).toMatchObject({ credits: { remaining: 599 } })

  await page.goto('/membership/credits')
  await expect(page.getByText('AI 对话')).toBeVisible()
  await context.setOffline(true)
  await expect(page.getByText('显示的是上次缓存的内容', { exact: false })).toBeVisible()
  await expect(page.getByText('AI 对话')).toBeVisible()
  await context.setOffline(false)

  await page.goto('/workout')
  await expect(page.getByText('还需 100')).toBeVisible()
})
