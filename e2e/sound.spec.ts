import { expect, test } from '@playwright/test'
import { signIn } from './signIn'

test('a song that the assistant puts on plays on from page to page, until it is stopped', async ({ page }) => {
  await signIn(page)
  await page.locator('textarea[data-chat-input]').fill('#card music')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByText('正在播放')).toBeVisible({ timeout: 15_000 })

  await page.getByRole('button', { name: '打开播放器：退潮' }).click()
  const bar = page.getByRole('slider', { name: '播放进度' })
  await expect(page.getByRole('button', { name: '暂停' })).toBeVisible()
  await bar.click()
  await expect.poll(async () => Number(await bar.getAttribute('aria-valuenow'))).toBeGreaterThan(40)

  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '停止播放' }).click()
  await expect(page.getByText('正在播放')).toBeHidden()
  await page.goto('/audio')
  await expect(page.getByText('共 1 个音频')).toBeVisible()
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  await expect(page.getByText('暂无音频文件')).toBeVisible()
})
