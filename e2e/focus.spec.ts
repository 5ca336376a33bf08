import { expect, test, type Page } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

// Else a desktop browser is asked for them first.
test.use({ permissions: ['notifications'] })

async function addTodo(page: Page, title: string): Promise<string> {
  const [token, date] = await page.evaluate(() => [localStorage.token, new Date().toLocaleDateString('sv')])
  const headers = { Authorization: `Bearer ${token}` }
  const answer = await page.request.post('/api/todos', { headers, data: { title, date, estimatedSeconds: 1500 } })
  return ((await answer.json()) as { id: string }).id
}

test('a focus that is broken off, and one that ends, stand in the history; the end is heard @phone', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  await page.clock.install()
  await page.addInitScript(() => {
    window.Audio = class extends window.Audio {
      play() {
        document.documentElement.dataset.heard = this.src
        return super.play()
      }
    }
  })
  await signIn(page, '/todos')
  const id = await addTodo(page, '整理访谈记录')
  await page.goto(`/focus?todoId=${id}`)
  const start = page.getByRole('button', { name: '开始', exact: true })
  const ring = page.getByRole('timer', { name: '倒计时圆环' })
  await start.click()
  await expect(ring).toContainText('专注中')
  await page.clock.fastForward('10:00')
  await expect(ring).toContainText(/1[45]:\d\d/)
  await page.getByRole('button', { name: '结束', exact: true }).dblclick()
  await start.click()

  // The app is closed before the end, and opened after it.
  await expect(ring).toContainText('专注中')
  await page.goto('/manifest.json')
  await page.clock.fastForward('30:00')
  await page.goto(`/focus?todoId=${id}`)
  await expect(page.locator('html')).toHaveAttribute('data-heard', /ringtones/)
  await page.getByRole('button', { name: '查看历史记录' }).click()
  const history = page.getByRole('dialog', { name: '专注历史' }).getByRole('listitem')
  await expect(history).toHaveText([/自由25:00已完成/, /自由10:0\d已中断/])
  expect(complaints).toEqual([])
})

test('whoever leaves a running focus finds it again, and is asked before another one begins', async ({
  page,
  isMobile,
}) => {
  // Where no list of todos is read yet: it would be shown for two minutes.
  await signIn(page, '/profile')
  const [first, second] = [await addTodo(page, '读完第三章'), await addTodo(page, '写周报')]
  await page.goto(`/focus?todoId=${first}`)
  await page.getByRole('button', { name: '开始', exact: true }).click()
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '后台继续' }).click()
  await page.goto('/')
  await expect(page.getByRole('button', { name: /读完第三章 · 点击返回/ })).toBeVisible()

  await page.goto('/todos')
  await page.getByText('写周报').click()
  if (isMobile) await page.getByRole('button', { name: '开始代办' }).click()
  const question = page.getByRole('dialog', { name: '已有倒计时进行中' })
  await question.getByRole('button', { name: '结束并开始新待办' }).click()
  await expect(page).toHaveURL(new RegExp(second))
  await expect(page.getByRole('button', { name: '开始', exact: true })).toBeVisible()
})
