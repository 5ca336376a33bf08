import { expect, test } from '@playwright/test'
import { readDevice } from './readDevice'
import { newPhone, signIn, signInByCode, today } from './signIn'

test('after a sign-out the next user of the device sees nothing of the last one @phone', async ({ page }) => {
  await signIn(page)
  const field = page.locator('textarea[data-chat-input]')
  await field.fill('只有我知道的事')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByRole('button', { name: '停止回复' })).toBeHidden({ timeout: 15_000 })
  await field.fill('还没发出去的话')

  await page.goto('/profile/security#password')
  await page.getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定退出' }).click()
  await expect(page).toHaveURL(/\/login$/)

  await signInByCode(page)
  await expect(field).toHaveValue('')
  await expect(page.locator('[data-message-id]').first()).toBeVisible()
  await expect(page.getByText('只有我知道的事')).toHaveCount(0)
  const kept = await readDevice(page)
  expect(kept).not.toContain('只有我知道的事')
  expect(kept).not.toContain('还没发出去的话')
})

test('deleting an account removes its data from all devices, even when the response is lost @desktop', async ({
  page,
  browser,
}) => {
  const phone = newPhone()
  const password = 'Abcdefg1'
  const user = await signIn(page, '/todos', phone)
  await user.put('/auth/password', { currentPassword: '', newPassword: password })
  await user.post('/todos', { title: '只有我知道的事', date: today() })
  const other = await (await browser.newContext()).newPage()
  await signIn(other, '/todos', phone)
  await expect(other.getByText('只有我知道的事')).toBeVisible()

  await page.goto('/profile/deletion')
  await page.getByRole('checkbox').click()
  await page.getByLabel('账号名').fill(phone)
  await page.getByLabel('登录密码').fill(password)
  await page.route('**/delete-request', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await page.getByRole('button', { name: '确认注销' }).click()
  await page.getByRole('button', { name: '确定注销' }).click()
  await expect(page.getByText('账号已注销', { exact: true })).toBeVisible()

  // Loads a page on the other device, so that it notices the deletion if it hasn't yet.
  await other.goto('/profile')
  for (const each of [page, other]) {
    await expect(each).toHaveURL(/\/login/)
    await expect.poll(() => readDevice(each)).not.toContain('只有我知道的事')
  }
  await other.context().close()
})
