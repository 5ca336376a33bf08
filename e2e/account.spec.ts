import { expect, test } from '@playwright/test'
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
  const kept = await page.evaluate(async () => {
    const names = (await indexedDB.databases()).map(({ name }) => name!)
    const open = (name: string) =>
      new Promise<IDBDatabase>((resolve) => {
        const request = indexedDB.open(name)
        request.addEventListener('success', () => resolve(request.result))
      })
    const rows: unknown[] = []
    for (const name of names) {
      const database = await open(name)
      for (const table of database.objectStoreNames) {
        const all = database.transaction(table).objectStore(table).getAll()
        await new Promise((resolve) => all.addEventListener('success', resolve))
        rows.push(...(all.result as unknown[]))
      }
      database.close()
    }
    return JSON.stringify([Object.entries(localStorage), rows])
  })
  expect(kept).not.toContain('只有我知道的事')
  expect(kept).not.toContain('还没发出去的话')
})
