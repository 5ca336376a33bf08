import { expect, test } from '@playwright/test'
import { signIn, today, watchConsole } from './signIn'

test('a task asks a question, gets a second request, and its files can be deleted @phone', async ({ page }) => {
  const complaints = watchConsole(page)
  const user = await signIn(page, '/tasks')
  await user.post('/diaries', { content: '傍晚去江边走了走', date: today() })
  const request = { title: '周报', prompt: '把这周的日记写成周报 #ask #fast' }
  const { job } = await user.post<{ job: { id: string } }>('/remote-jobs', request)
  await page.goto(`/tasks/detail?id=${job.id}`)
  const submit = page.getByRole('button', { name: '确认并继续执行' })
  await expect(submit).toBeVisible()
  await page.getByText('其他', { exact: true }).click()
  await expect(page.getByText('还差 1 个必填问题')).toBeVisible()
  await expect(submit).toBeDisabled()
  await page.getByLabel('其他回答：人名').fill('只写姓')
  await submit.click()
  await expect(page.getByText('引用了 1 篇日记')).toBeVisible()

  await page.getByRole('textbox', { name: '说说下一步需求' }).fill('再做一份表格 #fast')
  await page.getByTestId('chat-send-button').click()
  await expect(page.getByText('写好了：周报.csv')).toBeVisible()

  await page.getByRole('button', { name: '更多操作' }).click()
  await page.getByRole('menuitemcheckbox', { name: /工作空间/ }).click()
  await expect(page).toHaveURL(/view=workspace/)
  await page.getByRole('button', { name: '周报.csv 选择' }).click()
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  await expect(page.getByRole('button', { name: '周报.csv 选择' })).toBeHidden()
  await expect(page.getByRole('button', { name: '周报.md 选择' })).toBeVisible()
  await page.getByRole('button', { name: '选择版本' }).click()
  await page.getByRole('button', { name: /^V1/ }).click()
  await expect(page.getByText('历史版本 · 最新 V2')).toBeVisible()
  expect(complaints).toEqual([])
})

test('a reload while a message to a task is sent restores text, quote and picture; sent again, they appear once @desktop', async ({
  page,
}) => {
  const user = await signIn(page, '/tasks')
  const { job } = await user.post<{ job: { id: string } }>('/remote-jobs', { title: '周报', prompt: '写成周报 #fast' })
  await page.goto(`/tasks/detail?id=${job.id}`)
  await expect(page.getByText('写好了：周报.md')).toBeVisible()
  const field = page.getByRole('textbox', { name: '说说下一步需求' })
  const quote = page.getByTestId('chat-input-quote-banner')
  const pictures = page.getByRole('group', { name: '待发送的附件' }).getByRole('button', { name: /^移除/ })
  const said = async () => {
    const all = await user.get<{ role: string; type: string }[]>(`/messages?source=chat&sessionId=task:${job.id}`)
    return all.filter(({ role }) => role === 'user').map(({ type }) => type)
  }
  const isBackAfter = async (moment: string, count: number) =>
    test.step(moment, async () => {
      const isReached = new Promise<void>((resolve) => void page.route(`**/api/${moment}`, () => resolve()))
      await page.getByTestId('chat-send-button').click()
      await isReached
      await page.reload()
      await page.unroute(`**/api/${moment}`)
      await expect(field).toHaveValue('照这样改 #fast')
      await expect(quote).toContainText('写成周报')
      await expect(pictures).toHaveCount(count)
      await expect.poll(said).toEqual(['text'])
    })

  await page.locator('[data-message-id] .chat-md', { hasText: '写成周报' }).click({ button: 'right' })
  await page.getByRole('button', { name: '引用' }).click()
  await field.fill('照这样改 #fast')
  await isBackAfter('messages/text', 0)
  const photo = Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  )
  await page
    .getByLabel('选择文件', { exact: true })
    .setInputFiles([{ name: '海.png', mimeType: 'image/png', buffer: photo }])
  await isBackAfter('messages/text', 1)
  await isBackAfter('remote-jobs/*/messages', 1)
  await page.getByTestId('chat-send-button').click()
  await expect(page.getByText('执行中').first()).toBeVisible()
  expect((await said()).sort()).toEqual(['image', 'text', 'text'])
})

test('a task in the chat shows its progress, and can be stopped there @desktop', async ({ page }) => {
  await signIn(page, '/')
  const field = page.getByRole('textbox').first()
  await field.fill('#approve task')
  await page.getByTestId('chat-send-button').click()
  await page.getByRole('button', { name: '同意，开始跑任务' }).click()
  await expect(page.getByText(/\d\d:\d\d · [1-9]\d?%/)).toBeVisible({ timeout: 15_000 })
  await page.getByRole('button', { name: '停止任务' }).click()
  await expect(page.getByText('已取消')).toBeVisible()
  await page.getByRole('button', { name: '已取消' }).click()
  await expect(page).toHaveURL(/\/tasks\/detail\?id=/)
})
