import { expect, test } from '@playwright/test'
import { newPhone, prepareUser, signIn, watchConsole } from './signIn'

test('a template is tried without saving anything, then used, with its pages in the sidebar', async ({ page }, {
  project,
}) => {
  const complaints = watchConsole(page)
  await signIn(page, '/custom')
  await page.getByRole('button', { name: /考研手账$/ }).click()
  await expect(page.getByText('线代：特征值二刷').first()).toBeVisible()
  await page.getByRole('tab', { name: '错题' }).click()
  await page.getByRole('button', { name: '新增' }).click()
  await page.getByLabel('题目', { exact: true }).fill('换元忘了换上下限')
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await expect(page.getByText('换元忘了换上下限')).toBeVisible()
  await page.getByRole('button', { name: '使用模板' }).click()
  await expect(page.getByRole('button', { name: '工作台选项' })).toBeVisible()
  await page.getByRole('tab', { name: '错题' }).click()
  await expect(page.getByText('还没有记录', { exact: true })).toBeVisible()

  await page.getByRole('button', { name: '新增' }).click()
  await page.getByLabel('题目', { exact: true }).fill('极限没有分段')
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await page.reload()
  await expect(page.getByText('极限没有分段')).toBeVisible()
  if (project.name === 'desktop') {
    await page.getByRole('link', { name: '模考' }).click()
    await expect(page.getByRole('tab', { name: '模考' })).toHaveAttribute('aria-selected', 'true')
  }
  expect(complaints).toEqual([])
})

test('a request creates a page, which the user previews, applies and undoes @phone', async ({ page }) => {
  const complaints = watchConsole(page)
  const phone = newPhone()
  await page.request.post('/api/_test/cloud-pc', { data: { phone, isOn: true } })
  await signIn(page, '/custom', phone)
  await page.getByRole('button', { name: /产品迭代$/ }).click()
  await page.getByRole('button', { name: '使用模板' }).click()
  await expect(page.getByRole('button', { name: '工作台选项' })).toBeVisible()
  await page.getByRole('textbox', { name: '说说你想怎么改工作台…' }).fill('加一页「周复盘」')
  await page.getByTestId('chat-send-button').click()
  await page.getByRole('button', { name: '查看进度' }).click()
  await expect(page.getByText('新增「周复盘」页。到「zu」里预览，满意再应用')).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: '查看预览' }).click()
  await page.getByRole('tab', { name: '周复盘' }).click()
  await page.getByRole('button', { name: '应用', exact: true }).click()

  await page.getByRole('button', { name: '工作台选项' }).click()
  await expect(page.getByRole('tab', { name: '周复盘' })).toBeVisible()
  await page.getByRole('menuitem', { name: '版本历史' }).click()
  await page.getByRole('button', { name: /^使用模板「/ }).click()
  await page.getByRole('button', { name: '应用', exact: true }).click()
  await expect(page.getByRole('button', { name: '工作台选项' })).toBeVisible()
  await expect(page.getByRole('tab', { name: '周复盘' })).toBeHidden()
  expect(complaints).toEqual([])
})

test('a record that is typed below the workspace appears at once, and only once after a lost response @phone', async ({
  page,
}) => {
  const user = await prepareUser(page)
  const { id } = await user.post('/custom-workspace/versions', { templateId: 'study' })
  await user.post('/custom-workspace/apply', { versionId: id, expectedVersionId: null })
  await page.route(
    '**/records/from-text',
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 2 },
  )
  await page.goto('/custom?seg=plan')
  const field = page.getByRole('textbox', { name: '说说你想怎么改工作台…' })
  await field.fill('计划 背单词 30 分钟')
  await page.getByTestId('chat-send-button').click()
  await expect(page.getByText(/可能已经完成/)).toBeVisible()
  await page.getByTestId('chat-send-button').click()
  await expect(page.getByText('记进工作台的「计划」了：「背单词」，用时 30 分钟。')).toBeVisible()
  await expect(field).toHaveValue('')
  await expect(page.getByRole('button', { name: '编辑背单词' })).toHaveCount(1)

  await field.fill('错题：漏了分情况讨论')
  await page.getByTestId('chat-send-button').click()
  await page.getByRole('button', { name: '查看' }).click()
  await expect(page.getByText('漏了分情况讨论', { exact: true })).toBeVisible()
})
