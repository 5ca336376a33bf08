import { expect, test } from '@playwright/test'
import { prepareUser, watchConsole } from './signIn'

test('a breathing exercise plays its voice and is listed in the history, also if it ends offline', async ({
  page,
  context,
}) => {
  const complaints = watchConsole(page)
  await page.clock.install()
  const clips = new Set<string>()
  page.on('response', (answer) => {
    if (answer.url().includes('/clips/') && answer.ok()) clips.add(answer.url())
  })
  const user = await prepareUser(page)
  await page.goto('/mindfulness?type=breathing&duration=60')
  const start = page.getByRole('button', { name: '开始', exact: true })
  const ring = page.getByRole('timer', { name: '呼吸练习' })
  await start.click()
  await expect(ring).toContainText('吸气')
  await page.clock.runFor(5000)
  await expect(ring).toContainText('呼气')
  await expect.poll(() => clips.size).toBeGreaterThan(0)
  await page.clock.runFor(60_000)
  await expect(page.getByRole('button', { name: '再来一次' })).toBeVisible()
  await page.getByRole('button', { name: '查看历史记录' }).click()
  const history = page.getByRole('dialog', { name: '放松历史' })
  await expect(history.getByRole('listitem')).toHaveText([/潮汐呼吸.* · 1 分钟/])
  await page.keyboard.press('Escape')

  await context.setOffline(true)
  await page.getByRole('button', { name: '再来一次' }).click()
  await page.clock.runFor(5000)
  await expect(ring).toContainText('呼气')
  await page.getByRole('button', { name: '结束', exact: true }).click()
  await page.getByRole('button', { name: '查看历史记录' }).click()
  await expect(history.getByRole('listitem')).toHaveCount(2)
  expect(complaints).toEqual([])

  // The app is closed, and opened again with a connection.
  await page.close()
  await context.setOffline(false)
  await (await context.newPage()).goto('/')
  await expect.poll(() => user.get('/psychological/relaxation-sessions')).toHaveLength(2)
})

test('a questionnaire is answered question by question, and the result explains the score @phone', async ({ page }) => {
  await prepareUser(page)
  await page.goto('/assessment')
  for (let question = 1; question <= 9; question++) {
    await expect(page.getByText(`第 ${question} 题，共 9 题`)).toBeVisible()
    await page.getByRole('radio', { name: question === 9 ? '好几天' : '完全不会' }).click()
    await page.getByRole('button', { name: question === 9 ? '提交评估' : '下一题' }).click()
  }
  await expect(page.getByText('1 分', { exact: true })).toBeVisible()
  await expect(page.getByText(/12356/)).toBeVisible()
})
