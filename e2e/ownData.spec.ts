import { expect, test } from '@playwright/test'
import { prepareUser, today, watchConsole } from './signIn'

test('a deleted diary is restored from the trash, and the data of the user is exported @desktop', async ({ page }) => {
  const complaints = watchConsole(page)
  const user = await prepareUser(page)
  const { id } = await user.post('/diaries', { content: '旧相册里的春游', date: today() })
  await user.delete(`/diaries/${id}`)

  await page.goto('/profile/info')
  // Leaves the page at once: the text must still be saved.
  await page.getByLabel('职业').fill('木工师')
  await page.goto('/trash')
  await page.getByRole('button', { name: '恢复' }).click()
  await expect(page.getByText('回收站是空的')).toBeVisible()

  await page.goto('/profile/export')
  await page.getByRole('button', { name: '开始导出' }).click()
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: '下载 ZIP' }).click()
  expect((await download).suggestedFilename()).toMatch(/\.zip$/)
  await expect(page.getByText(`文件：${(await download).suggestedFilename()}`, { exact: true })).toBeVisible()

  await page.goto('/diaries')
  await expect(page.getByText('旧相册里的春游')).toBeVisible()
  await page.goto('/profile/info')
  await expect(page.getByLabel('职业')).toHaveValue('木工师')
  expect(complaints).toEqual([])
})
