import { expect, test, type Page } from '@playwright/test'
import { newPhone, prepareUser, signIn, watchConsole } from './signIn'

/** Returns a function that sends requests to the server as this user. */
async function askAs(page: Page, phone: string) {
  const { token } = (await (await page.request.post('/api/_test/sign-in', { data: { phone } })).json()) as {
    token: string
  }
  const headers = { Authorization: `Bearer ${token}` }
  return (method: string, path: string, data?: object) => page.request.fetch(`/api${path}`, { method, headers, data })
}

test('a task is created, finishes in the background, is viewed on another device, and is archived @phone', async ({
  page,
  browser,
}) => {
  const complaints = watchConsole(page)
  const phone = newPhone()
  const ask = await askAs(page, phone)
  await ask('POST', '/diaries', { content: '傍晚去江边走了走' })
  await signIn(page, '/goals', phone)
  await page.getByRole('button', { name: '新建', exact: true }).click()
  await page.getByRole('button', { name: /^交给 AI/ }).click()
  const field = page.getByRole('textbox', { name: '描述你的任务需求…' })
  await field.fill('把这周的日记整理成一份总结 #fast')
  await page.getByTestId('chat-send-button').filter({ visible: true }).dblclick()
  await expect(page.getByText('任务已创建，正在排队')).toBeVisible()
  await page.goBack()
  const task = page.getByRole('button', { name: /把这周的日记整理成一份总结/ })
  await expect(page.getByRole('region', { name: '待查看 1' })).toContainText('已完成')
  await expect(task).toHaveCount(1)

  const other = await browser.newPage()
  await signIn(other, '/goals', phone)
  await other.getByRole('button', { name: /把这周的日记整理成一份总结/ }).click()
  await expect(other.getByText('引用了 1 篇日记')).toBeVisible()
  await other.close()
  await page.reload()
  await expect(page.getByRole('region', { name: '已完成 1' })).toBeVisible()

  await task.click({ button: 'right' })
  await page.getByRole('button', { name: /^归档/ }).click()
  await expect(task).toBeHidden()
  await page.getByRole('button', { name: '查看已归档云任务（1 个）' }).click()
  await page.getByRole('button', { name: /^恢复/ }).click()
  await page.getByRole('button', { name: '关闭', exact: true }).click()
  await expect(task).toBeVisible()
  expect(complaints).toEqual([])
})

test('a URL opens its tab and search, and typing replaces the URL without a new history entry @desktop', async ({
  page,
}) => {
  const phone = newPhone()
  const ask = await askAs(page, phone)
  for (const title of ['report 三月', '别的']) await ask('POST', '/remote-jobs', { title, prompt: '写 #slow' })
  await signIn(page, '/goals', phone)
  await page.goto('/tasks?tab=running&q=report')
  const search = page.getByRole('textbox', { name: '搜索云任务' })
  await expect(search).toHaveValue('report')
  await expect(page.getByRole('tab', { name: /^运行中/ })).toHaveAttribute('aria-selected', 'true')
  const [report, another] = ['report 三月', '别的'].map((name) => page.getByRole('button', { name: new RegExp(name) }))
  await expect(report!).toBeVisible()
  await expect(another!).toBeHidden()
  await search.fill('别')
  await expect(another!).toBeVisible()
  await expect(page).toHaveURL(/q=%E5%88%AB/)
  await another!.click({ button: 'right' })
  await expect(page.getByRole('button', { name: /^删除/ })).toBeDisabled()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: '取消' }).click()
  await expect(page).toHaveURL(/\/tasks\?tab=running$/)
  await page.goBack()
  await expect(page).toHaveURL(/\/goals$/)
})

test('each of 200 tasks can be found, also by its prompt, and the oldest archived one can be restored', async ({
  page,
}) => {
  const phone = newPhone()
  const user = await prepareUser(page, phone)
  const records = Array.from({ length: 200 }, (_, at) => ({
    title: `第 ${at + 1} 号`,
    prompt: at ? '整理' : '给外婆写信',
    status: 'done',
    createdAt: new Date(Date.now() - (200 - at) * 3_600_000).toISOString(),
    archivedAt: at >= 10 && at < 80 ? new Date().toISOString() : null,
  }))
  await page.request.post('/api/_test/records', { data: { phone, table: 'remoteJobs', records } })
  await page.goto('/goals')
  await page.getByRole('button', { name: '搜索任务' }).click()
  const word = page.getByRole('textbox', { name: '任务关键词' })
  await word.fill('第 5 号')
  await expect(page.getByRole('button', { name: '第 5 号' })).toBeVisible()
  await word.fill('外婆')
  await expect(page.getByRole('button', { name: '第 1 号' })).toBeVisible()
  await word.fill('没有这个')
  await expect(page.getByText('没有找到匹配的任务')).toBeVisible()
  await page.keyboard.press('Escape')

  await page.getByRole('button', { name: '查看已归档云任务（70 个）' }).click()
  const archive = page.getByRole('dialog', { name: '已归档任务' })
  await expect(archive.getByText('共 70 个任务')).toBeVisible()
  const oldest = archive.getByRole('button', { name: '恢复 第 11 号' })
  await expect(async () => {
    await archive.getByRole('button', { name: /^恢复/ }).last().scrollIntoViewIfNeeded()
    await expect(oldest).toBeVisible({ timeout: 300 })
  }).toPass()
  await oldest.click()
  await expect(archive.getByText('共 69 个任务')).toBeVisible()
  expect((await user.get<{ archivedCount: number }>('/remote-jobs')).archivedCount).toBe(69)
})
