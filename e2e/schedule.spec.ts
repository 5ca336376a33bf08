import { expect, test } from '@playwright/test'
import { newPhone, signIn, watchConsole } from './signIn'

test('a scheduled reminder appears in the chat and links to its card, which can also be read offline @phone', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  const user = await signIn(page, '/goals')
  await page.getByRole('button', { name: '新建', exact: true }).click()
  await page.getByRole('button', { name: /^新建定时任务/ }).click()
  await page.getByLabel('任务标题').fill('睡觉提醒')
  await page.getByLabel(/需求原文/).fill('提醒我早点睡觉，不要熬夜')
  await page.getByRole('button', { name: '创建任务' }).click()
  await page.getByRole('button', { name: /^定时安排/ }).click()
  await expect(page.getByRole('list', { name: '定时规则' })).toContainText('睡觉提醒')

  const { tasks } = await user.get<{ tasks: { id: string }[] }>('/schedule-tasks')
  await user.post('/_test/schedule', { taskId: tasks[0]!.id })
  await expect.poll(async () => user.get<object[]>(`/schedule-tasks/${tasks[0]!.id}/runs`)).toHaveLength(1)
  await page.goto('/')
  await expect(page.getByText('到时间了：早点睡觉，不要熬夜')).toBeVisible()
  await page.getByRole('button', { name: /^查看定时任务/ }).click()
  const card = page.getByRole('article', { name: '睡觉提醒' })
  await expect(card).toHaveClass(/ring-2/)
  await expect(card).toContainText('共 1 次')
  await expect(page).toHaveURL(/taskview=scheduled$/)

  await page.context().setOffline(true)
  await page.getByRole('button', { name: '关闭', exact: true }).click()
  await page.getByRole('button', { name: '管理定时' }).click()
  await expect(card).toContainText('每天 09:00')
  expect(complaints).toEqual([])
})

test('a cloud PC is set up with a deposit, and cannot be shut down while a task runs @desktop', async ({ page }) => {
  const phone = newPhone()
  const user = await signIn(page, '/cloud-pc', phone)
  await expect(page.getByText('未开通')).toBeVisible()
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await expect(page.getByRole('button', { name: '关机', exact: true })).toBeDisabled()
  await press('开机')
  await expect(page.getByText('开通中')).toBeVisible()
  await page.getByRole('button', { name: /^100GB 磁盘/ }).click()
  await page.getByLabel('同意磁盘押金与到期策略').click()
  await press('初始化磁盘')
  await expect(page.getByText('360 积分')).toBeVisible()
  await expect.poll(() => user.get('/cloud-pc')).toMatchObject({ diskOptions: { balance: 140 } })

  await user.post('/_test/cloud-pc', { phone, isOn: true })
  await expect(page.getByText('运行中')).toBeVisible()
  await user.post('/remote-jobs', { title: '写一页', prompt: '写一页 #slow' })
  await expect(async () => {
    await page.getByRole('button', { name: '刷新云电脑状态和用量' }).click()
    await expect(page.getByText('正在运行 1 个')).toBeVisible({ timeout: 1000 })
  }).toPass()
  await expect(page.getByRole('button', { name: '关机', exact: true })).toBeDisabled()
})
