import { expect, test } from '@playwright/test'
import { prepareUser, signIn, today, watchConsole } from './signIn'

test('a habit opened from its card is shown above the composer and pays once; the habit of a campaign keeps its name', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  const user = await prepareUser(page)
  await user.post('/habits', { name: '沿江慢跑' })
  for (const name of ['读书', '喝水', '冥想', '拉伸', '早睡', '写字', '练琴', '背单词', '散步', '晨跑']) {
    const { id } = await user.post('/habits', { name })
    await user.post(`/habits/${id}/check-in`, {})
  }
  await page.goto('/')
  await page.locator('textarea').first().fill('#card campaign')
  await page.getByTestId('chat-send-button').click()
  await page.getByRole('button', { name: '去打卡' }).click()
  const wanted = page.locator('[id^=habit-]')
  await expect(wanted).toContainText('每日签到')
  const composer = page.locator('textarea:visible')
  await expect
    .poll(async () => {
      const [row, box] = [await wanted.boundingBox(), await composer.boundingBox()]
      return row && box && row.y + row.height <= box.y
    })
    .toBe(true)
  await page.getByRole('button', { name: '今日打卡：每日签到' }).dblclick()
  await expect(page.getByText('打卡成功，积分 +100')).toHaveCount(1)
  await page.getByRole('button', { name: '编辑习惯：每日签到' }).click()
  await expect(page.getByLabel('习惯名称')).toBeDisabled()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: '今日打卡：沿江慢跑' }).click()
  await expect(page.getByText('今天的坚持，已记下')).toBeVisible()
  expect(complaints).toEqual([])
})

test('one bill comes from the chat and one from the form; report and statistics include both until one is deleted', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  await signIn(page)
  await page.locator('textarea').first().fill('买了杯 9.9 的瑞幸咖啡')
  await page.getByTestId('chat-send-button').click()
  await expect(page.getByRole('button', { name: /−¥9\.90/ })).toBeVisible()
  await page.goto('/notes?seg=finance')
  await page.getByRole('button', { name: '记一笔' }).click()
  await page.getByLabel('金额', { exact: true }).fill('48.5')
  await page.getByRole('button', { name: '交通' }).click()
  await page.getByRole('button', { name: '保存账单' }).click()
  await expect(page.getByText('当天共 2 笔记录，支出最多的是交通（¥48.50）。')).toBeVisible()
  await page.getByRole('link', { name: '全部账单' }).click()
  await page.getByRole('button', { name: '收支统计' }).click()
  await expect(page.getByText('¥48.50 (83%)')).toBeVisible()
  await page.goto('/')
  await page.getByRole('button', { name: /−¥9\.90/ }).click()
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  await expect(page.getByText('共 1 笔记录')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('内容已删除')).toBeVisible()
  expect(complaints).toEqual([])
})

test('a day of the bookkeeping that was opened before also opens offline @phone', async ({ page, context }) => {
  const user = await prepareUser(page)
  const bill = { type: 'expense', amount: 12, category: '餐饮', description: '热干面', date: today() }
  await user.post('/finance/records', bill)
  await page.goto('/notes?seg=finance')
  await expect(page.getByText('热干面')).toBeVisible()
  await page.getByRole('tab', { name: '随记' }).click()
  await context.setOffline(true)
  await page.getByRole('tab', { name: '记账' }).click()
  await expect(page.getByText('热干面')).toBeVisible()
})

test('a mix of white noise plays on across pages, can be saved, and is silent after a reload @phone', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  await signIn(page, '/p/white-noise')
  await page.getByRole('button', { name: /^雨夜/ }).click()
  await expect(page.getByRole('img', { name: '正在播放' })).toBeVisible()
  await page.getByRole('button', { name: '创建白噪音' }).click()
  await page.getByRole('button', { name: '保存为组合' }).click()
  await page.getByRole('button', { name: '返回组合列表' }).click()
  await page.getByRole('button', { name: '返回', exact: true }).click()
  const pill = page.getByRole('group', { name: '打开白噪音' })
  await expect(pill).toContainText('细雨 · 雷声')
  // The player also floats over the bookkeeping pages, and must not cover their switches.
  await page.getByRole('link', { name: '记忆' }).click()
  await page.getByRole('tab', { name: '记账' }).click()
  await page.getByRole('link', { name: '全部账单' }).click()
  await page.getByRole('button', { name: '收支统计' }).click()
  await page.getByRole('button', { name: '年', exact: true }).click()
  await expect(page.getByRole('button', { name: '年', exact: true })).toHaveAttribute('aria-pressed', 'true')
  await pill.getByRole('button', { name: '暂停' }).click()
  await pill.getByRole('button', { name: '打开白噪音' }).click()
  await expect(page.getByRole('button', { name: '播放', exact: true })).toBeVisible()
  await page.reload()
  await page.getByRole('button', { name: /^自定义/ }).click()
  await expect(page.getByRole('button', { name: /^细雨\+雷声/ })).toBeVisible()
  await expect(page.getByRole('button', { name: '播放', exact: true })).toBeEnabled()
  expect(complaints).toEqual([])
})
