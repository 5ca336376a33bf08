import { expect, test, type Page } from '@playwright/test'
import { prepareUser, signIn, today, watchConsole } from './signIn'

const step = (title: string, fields: object = {}) => ({
  title,
  type: 'time',
  prepSeconds: 0,
  durationSeconds: 30,
  sets: 1,
  ...fields,
})
const course = { title: '跑后拉伸', restSeconds: 10, steps: [step('大腿前侧'), step('侧向伸展'), step('下犬式')] }

async function addStep(page: Page, title: string): Promise<void> {
  await page.getByRole('button', { name: '添加', exact: true }).click()
  const sheet = page.getByRole('dialog', { name: '添加动作' })
  await sheet.getByLabel('动作名称', { exact: true }).fill(title)
  await sheet.getByRole('button', { name: '保存' }).click()
  await expect(sheet).toBeHidden()
}

test('a course is created and its steps are reordered, and the version just saved is played', async ({
  page,
  isMobile,
}) => {
  const complaints = watchConsole(page)
  await signIn(page, '/workout')
  if (isMobile) await page.getByRole('button', { name: '更多操作' }).click()
  await page.getByRole(isMobile ? 'menuitem' : 'button', { name: '新建课程' }).click()
  await page.getByLabel('课程名称').fill('给坐了一整天的人准备的跑后拉伸与放松')
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await expect(page.getByText('请至少添加一个动作')).toBeVisible()
  for (const title of ['一', '二', '三']) await addStep(page, title)
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await expect(page).toHaveURL(/editor\?id=/)
  await expect(page.getByRole('heading', { name: '编辑课程' })).toBeVisible()

  const steps = page.getByRole('main').getByRole('listitem')
  const handle = steps.first().getByRole('button', { name: '拖动排序' })
  await handle.focus()
  await page.keyboard.press('Space')
  for (const place of [2, 3]) {
    await page.keyboard.press('ArrowDown')
    await expect(page.getByText(`移到第 ${place} 项，共 3 项`)).toBeAttached()
  }
  await page.keyboard.press('Space')
  await expect(steps).toHaveText([/二/, /三/, /一/])
  await steps.first().getByRole('button', { name: '保存并播放' }).click()
  await expect(page.getByText('单个动作试放 · 第 1/3 个')).toBeVisible()
  await page.goBack()
  await page.reload()
  await expect(steps).toHaveText([/二/, /三/, /一/])
  await page.goto('/workout')
  // A long name must not push the button out of the window.
  await expect(page.getByRole('button', { name: '开始' })).toBeInViewport({ ratio: 1 })
  expect(complaints).toEqual([])
})

test('a workout started from a todo ticks the todo and is listed in the history @phone', async ({ page }) => {
  await page.clock.install()
  const user = await prepareUser(page)
  const { id } = await user.post('/workout/plans', course)
  const todo = await user.post('/todos', { title: '拉伸', date: today(), type: 'workout', workoutPlanId: id })
  await page.goto(`/workout/play?id=${id}&todoId=${todo.id}`)
  await page.getByRole('button', { name: '语音' }).click()
  await page.getByRole('button', { name: '开始训练' }).click()
  await page.clock.runFor(31_000)
  await expect(page.getByRole('heading', { name: '侧向伸展' })).toBeVisible()
  await page.clock.runFor(60_000)
  await expect(page.getByText('训练完成，已自动打卡')).toBeVisible()
  await expect(page.getByText('3/3')).toBeVisible()
  await page.goto('/goals?seg=todos')
  const row = page.getByRole('listitem').filter({ hasText: '拉伸' })
  await expect(row.getByRole('checkbox', { name: '取消完成' })).toBeVisible()
  await page.goto('/workout')
  await page.getByRole('tab', { name: '训练历史' }).click()
  await expect(page.getByText(`${today()} · 3/3 个动作 · 1:30`)).toBeVisible()
})

test('a course is shared by a link, which says so when the course is withdrawn @desktop', async ({ page, browser }) => {
  const user = await prepareUser(page)
  const { id } = await user.post('/workout/plans', course)
  const { token } = await user.post<{ token: string }>(`/workout/plans/${id}/share`, {})
  const stranger = await browser.newPage()
  await stranger.goto(`/workout/share?token=${token}`)
  await expect(stranger.getByRole('listitem')).toHaveCount(3)
  await expect(stranger.getByRole('button', { name: '登录后导入' })).toBeVisible()

  await page.goto('/workout')
  await page.getByRole('button', { name: '导入' }).click()
  await page.getByLabel('分享链接或口令').fill(`token=${token}`)
  await page.getByRole('dialog').getByRole('button', { name: '导入' }).click()
  await expect(page.getByRole('heading', { name: '编辑课程' })).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: '我的分享' }).click()
  await expect(page.getByText('已被导入 1 次')).toBeVisible()
  await page.getByRole('button', { name: '下架' }).dblclick() // a double click must not confirm the question
  await page.getByRole('button', { name: '确认下架' }).click()
  await expect(page.getByText('还没有发布过课程')).toBeVisible()
  await stranger.reload()
  await expect(stranger.getByText('分享已失效或不存在')).toBeVisible()
  await stranger.close()
})

test('a connected wristband brings a month of data, which can be read offline and is deleted with the connection @phone', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  await signIn(page, '/health')
  await expect(page.getByText('绑定手环后，这里会展示你的步数、心率、睡眠与运动数据')).toBeVisible()
  await page.getByRole('button', { name: '绑定' }).first().click()
  await page.getByRole('button', { name: '允许' }).click()
  await expect(page).toHaveURL(/\/health$/)
  await expect(page.getByText('7 条睡眠记录')).toBeVisible()
  await page.getByRole('button', { name: '近 30 天' }).click()
  await expect(page.getByText('30 条睡眠记录')).toBeVisible()
  await page
    .getByRole('button', { name: /户外跑步/ })
    .first()
    .click()
  await expect(page.getByRole('dialog').locator('polyline')).toBeVisible()
  await page.keyboard.press('Escape')

  await page.context().setOffline(true)
  await page.getByRole('button', { name: '近 7 天' }).click()
  await expect(page.getByText('7 条睡眠记录')).toBeVisible()
  await page.context().setOffline(false)
  await page.getByRole('button', { name: '解除' }).click()
  await page.getByRole('button', { name: '解除绑定' }).click()
  await expect(page.getByText('绑定手环后，这里会展示你的步数、心率、睡眠与运动数据')).toBeVisible()
  expect(complaints).toEqual([])
})
