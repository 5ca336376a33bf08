import { expect, test } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

test('the assistant uses the name, the form of address and the tone chosen in its settings @desktop', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  await signIn(page, '/assistant-settings')
  const name = page.getByLabel('管家名字')
  await expect(name).toHaveValue('小汐')
  // Types at the start of the name: responses that arrive meanwhile must not move the caret.
  await name.press('Home')
  await name.pressSequentially('我的', { delay: 150 })
  await expect(name).toHaveValue('我的小汐')

  const choose = async (row: string, option: string) => {
    await page.getByRole('button', { name: row }).click()
    await page.getByRole('dialog').getByRole('button', { name: option }).click()
    await expect(page.getByRole('dialog')).toBeHidden()
  }
  await choose('性格风格', '沉稳内敛')
  await choose('AI称呼方式', '自定义')
  await page.getByLabel('自定义称呼').fill('阿知')
  await page.getByRole('tab', { name: '进阶' }).click()
  await page.getByRole('button', { name: '刷新预览' }).click()
  await expect(page.getByText('阿知，不急')).toBeVisible()

  await page.goto('/notes?seg=diary')
  await page.getByRole('button', { name: '日记设置' }).click()
  const diary = page.getByRole('dialog', { name: '日记设置' })
  await expect(diary).toContainText('我的小汐会结合前一天的随记')
  await diary.getByLabel('下划线').click()
  await expect(diary.getByRole('status')).toHaveText('与管家设置同步')
  await page.reload()
  await page.getByRole('button', { name: '日记设置' }).click()
  await expect(diary.getByLabel('下划线')).toBeChecked()
  expect(complaints).toEqual([])
})
