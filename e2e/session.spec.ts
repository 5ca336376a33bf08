import { expect, test } from '@playwright/test'
import { readDevice } from './readDevice'
import { enterCode, newPhone, signIn, signInByCode } from './signIn'

test('a second tab signs out and in together with the first @desktop', async ({ page, context }) => {
  await signIn(page)
  const second = await context.newPage()
  await second.goto('/')
  await expect(second.getByRole('navigation').first()).toBeVisible()

  await page.goto('/profile/security')
  await page.getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定退出' }).click()
  await expect(second).toHaveURL(/\/login/)

  await signInByCode(second)
  await expect(page).toHaveURL(/\/$/)
  await expect(page.getByRole('navigation').first()).toBeVisible()
})

test('when the session has expired, the user can read offline or sign in again @phone', async ({ page }) => {
  // Waits until the app has renewed the token, as it does at each start. After that, the app doesn't change the session
  // record, which is edited below.
  const isRenewed = page.waitForResponse('**/auth/refresh')
  await signIn(page)
  await isRenewed
  await expect(page.locator('textarea[data-chat-input]')).toBeVisible()
  // Leaves the app first: otherwise it would send the old token and end the session itself.
  await page.goto('/api/healthz')
  await page.evaluate(() => {
    const record = JSON.parse(localStorage.getItem('auth_session')!) as { token: string; lastValidatedAt: number }
    record.token = `x.${btoa('{"exp":1}')}.x`
    record.lastValidatedAt = 0
    localStorage.setItem('auth_session', JSON.stringify(record))
    localStorage.setItem('token', record.token)
  })
  await page.goto('/')
  await page.getByRole('button', { name: '进入离线模式（只读）' }).click()
  await expect(page.locator('textarea[data-chat-input]')).toBeVisible()
  await page.getByRole('button', { name: '重新登录' }).click()
  await expect(page.getByRole('button', { name: '进入离线模式（只读）' })).toBeVisible()
})

test('when the session expires while a todo is being saved, its title is in the form after the next sign-in', async ({
  page,
}) => {
  const phone = newPhone()
  await signIn(page, '/todos', phone)
  const title = page.getByRole('textbox', { name: '标题' })
  await page.getByRole('button', { name: '新建待办' }).click()
  await title.fill('给妈妈打电话')
  await page.route('**/api/todos', (route) =>
    route.fulfill({ status: 401, json: { code: 'TOKEN_REVOKED', message: '登录已过期' } }),
  )
  await page.getByRole('button', { name: '创建' }).click()
  await enterCode(page, phone)
  await page.getByRole('button', { name: '新建待办' }).click()
  await expect(title).toHaveValue('给妈妈打电话')
})

test('after a sign-out in one of two tabs, the browser has no copy of the conversation @desktop', async ({
  page,
  context,
}) => {
  const secret = '只有我知道的事'
  await signIn(page)
  await page.locator('textarea[data-chat-input]').fill(secret)
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByRole('button', { name: '停止回复' })).toBeHidden({ timeout: 15_000 })
  const second = await context.newPage()
  await second.goto('/profile/security')
  await second.getByRole('button', { name: '退出登录' }).click()
  await second.getByRole('button', { name: '确定退出' }).click()
  for (const each of [page, second]) await expect(each).toHaveURL(/\/login/)
  await expect(page.getByPlaceholder('输入手机号')).toBeVisible()
  await expect.poll(() => readDevice(second)).not.toContain(secret)
  expect(await readDevice(page)).not.toContain(secret)
})
