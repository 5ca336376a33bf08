import { expect, test } from '@playwright/test'
import { readDevice } from './readDevice'
import { signIn, signInByCode } from './signIn'

test('after a sign-out the next user of the device sees nothing of the last one @phone', async ({ page }) => {
  await signIn(page)
  const field = page.locator('textarea[data-chat-input]')
  await field.fill('只有我知道的事')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByRole('button', { name: '停止回复' })).toBeHidden({ timeout: 15_000 })
  await field.fill('还没发出去的话')

  await page.goto('/profile/security')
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
