import { expect, test } from '@playwright/test'
import { newPhone, signIn, watchConsole } from './signIn'

const cloudPc = { isOn: true }

test('a project gets a file, the next request changes it, and the preview shows the change @phone', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  const phone = newPhone()
  await page.request.post('/api/_test/cloud-pc', { data: { phone, ...cloudPc } })
  await signIn(page, '/goals', phone)
  await page.getByRole('button', { name: '新建', exact: true }).click()
  await page.getByRole('button', { name: /^新建项目/ }).click()
  await page.getByLabel('项目名称').fill('春游')
  await page.getByRole('button', { name: '创建', exact: true }).click()
  await page.getByRole('button', { name: '新建任务' }).first().click()
  await page.getByLabel('任务需求').fill('写一页活动介绍 #fast')
  await page.getByRole('button', { name: '创建任务' }).dblclick()
  await expect(page.getByText('写好了：活动介绍.md')).toBeVisible()
  await page.getByRole('textbox', { name: '说说下一步需求' }).fill('标题改短一点 #fast')
  await page.getByTestId('chat-send-button').filter({ visible: true }).click()
  await expect(page.getByText('改好了：活动介绍.md')).toBeVisible()
  await page.getByRole('button', { name: '查看项目文件' }).click()
  await page.getByRole('treeitem', { name: /活动介绍\.md/ }).click()
  await expect(page.getByRole('dialog').getByRole('heading', { name: '活动', exact: true })).toBeVisible()
  await page.goto('/goals')
  await expect(page.getByRole('button', { name: /写一页活动介绍.*第 2 轮/ })).toHaveCount(1)
  expect(complaints).toEqual([])
})

test('a project is archived, restored, and deleted only after a confirmation @desktop', async ({ page }) => {
  const phone = newPhone()
  await page.request.post('/api/_test/cloud-pc', { data: { phone, ...cloudPc } })
  const user = await signIn(page, '/goals?seg=tasks&taskview=projects', phone)
  const { id } = await user.post('/projects', { name: '春游' })
  await user.post(`/projects/${id}/conversations`, { prompt: '写一页 #fast' })
  await page.reload()
  const manage = async () => {
    await page.getByRole('button', { name: '项目管理' }).click()
    return page.getByRole('button', { name: '项目操作：春游' })
  }
  await expect(page.getByRole('region', { name: /^已完成/ })).toBeVisible()
  await (await manage()).click()
  await page.getByRole('button', { name: /^归档/ }).click()
  await expect(page.getByText('0 个项目 · 云电脑')).toBeVisible()
  await manage()
  await page.getByRole('button', { name: '已归档', exact: true }).click()
  await page.getByRole('button', { name: '恢复 春游' }).click()
  await expect(page.getByText('还没有归档的项目')).toBeVisible()
  await page.keyboard.press('Escape')

  await page.goto(`/project-detail?id=${id}`)
  await page.getByRole('button', { name: '更多操作' }).click()
  await page.getByRole('menuitem', { name: '删除项目' }).click()
  await expect(page.getByRole('button', { name: /^请阅读/ })).toBeDisabled()
  await page.getByRole('checkbox', { name: /^我已确认/ }).check()
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await expect(page.getByText('项目已删除，云电脑目录已清理')).toBeVisible()
  await page.goto(`/project-detail?id=${id}`)
  await expect(page.getByText('项目不存在或已被删除')).toBeVisible()
})
