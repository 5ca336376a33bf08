import { expect, test } from '@playwright/test'
import { expectAccessible, prepareUser, signIn, today, watchConsole } from './signIn'

test('a goal is created, worked on, reflected on and completed @desktop', async ({ page }) => {
  const complaints = watchConsole(page)
  await signIn(page, '/goals?seg=goals')
  await expect(page.getByText('还没有设立目标')).toBeVisible()
  await page.getByRole('button', { name: '新建目标' }).click()
  await page.getByLabel('目标标题').fill('学会游泳')
  await page.getByLabel('关键成果 1').fill('换气不呛水')
  await page.getByRole('button', { name: '创建目标' }).click()
  await expect(page.getByText('陈屿 已加入你的智囊团')).toBeVisible()

  const keyResult = page.getByRole('checkbox', { name: '换气不呛水' })
  await keyResult.click()
  await expect(keyResult).toBeChecked()
  await expect(page.getByRole('progressbar', { name: '目标进度' })).toHaveAttribute('aria-valuenow', '100')

  await page.getByRole('button', { name: '召集团队' }).click()
  await expect(page.getByRole('region', { name: '最新决议' })).toContainText('学会游泳')
  await page.getByRole('button', { name: '完成目标' }).click()
  await page.getByRole('button', { name: /^编辑为什么/ }).click()
  const save = () => page.waitForResponse((answer) => answer.request().method() === 'PUT' && answer.ok())
  const first = save()
  await page.getByRole('textbox', { name: '为什么' }).fill('想去海')
  await first
  // The user goes on typing after a pause, in which the text was saved. The click on the button below must work at
  // once, although it also closes the text field.
  const second = save()
  await page.keyboard.type('里游')
  await page.getByRole('button', { name: /^编辑如何做/ }).click()
  await expect(page.getByRole('textbox', { name: '如何做' })).toBeVisible()
  await second

  await page.reload()
  await expect(page.getByText('想去海里游')).toBeVisible()
  await expect(page.getByRole('button', { name: '已合作 1 次' })).toBeVisible()
  await expectAccessible(page)
  expect(complaints).toEqual([])
})

test('dragging a key result below the window does not scroll the list out of view @desktop', async ({ page }) => {
  const user = await prepareUser(page)
  const keyResults = ['换气', '蹬腿'].map((text, order) => ({ text, order, completed: false }))
  const { id } = await user.post('/goals', { title: '学会游泳', keyResults, targetDate: today() })
  await page.goto(`/goal-detail?id=${id}`)
  await page.getByRole('button', { name: '更多操作' }).click()
  await page.getByRole('menuitem', { name: '编辑' }).click()
  await page.getByRole('button', { name: '拖拽排序：换气' }).hover()
  await page.mouse.down()
  await page.mouse.move(720, 940, { steps: 10 })
  // Enough time for the page to scroll, which must not happen.
  await page.waitForTimeout(1_000)
  await expect(page.getByText('蹬腿')).toBeInViewport()
  await page.mouse.up()
  await expect(page.getByRole('button', { name: /^拖拽排序/ }).last()).toHaveAccessibleName(/换气/)
})

test('goals are sorted by dragging @desktop', async ({ page }) => {
  const user = await prepareUser(page)
  for (const title of ['学会游泳', '读完十本书', '早睡']) await user.post('/goals', { title, targetDate: today() })
  await page.goto('/goals?seg=goals')
  const handles = page.getByRole('button', { name: /^拖拽排序/ })
  await expect(handles).toHaveCount(3)
  const name = (await handles.first().getAttribute('aria-label'))!
  const last = (await handles.last().boundingBox())!
  await handles.first().hover()
  await page.mouse.down()
  await page.mouse.move(last.x, last.y + last.height, { steps: 10 })
  await page.mouse.up()
  await expect(handles.last()).toHaveAccessibleName(name)
})
