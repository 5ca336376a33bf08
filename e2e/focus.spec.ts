import { expect, test } from '@playwright/test'
import { prepareUser, signIn, today, watchConsole } from './signIn'

// Without this permission, a desktop browser asks for it before the first focus session.
test.use({ permissions: ['notifications'] })

const todo = (title: string) => ({ title, date: today(), estimatedSeconds: 1500 })

test('an interrupted and a completed focus session are listed in the history, and the end plays a sound @phone', async ({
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
  const user = await prepareUser(page)
  const { id } = await user.post('/todos', todo('整理访谈记录'))
  await page.goto(`/focus?todoId=${id}`)
  const start = page.getByRole('button', { name: '开始', exact: true })
  const ring = page.getByRole('timer', { name: '倒计时圆环' })
  await start.click()
  await expect(ring).toContainText('专注中')
  await page.clock.fastForward('10:00')
  await expect(ring).toContainText(/1[45]:\d\d/)
  await page.getByRole('button', { name: '结束', exact: true }).dblclick()
  await start.click()

  // The app is closed before the session ends, and opened again afterwards.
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

test('a focus session that ends offline is listed at once, and sent when the app is opened again @phone', async ({
  page,
  context,
}) => {
  const user = await prepareUser(page)
  const { id } = await user.post('/todos', todo('整理访谈记录'))
  await page.goto(`/focus?todoId=${id}`)
  await page.getByRole('button', { name: '开始', exact: true }).click()
  // 24:59 appears at once. A session of less than a second isn't recorded.
  await expect(page.getByRole('timer', { name: '倒计时圆环' })).toContainText(/24:5[0-8]/)
  await context.setOffline(true)
  await page.getByRole('button', { name: '结束', exact: true }).click()
  await page.getByRole('button', { name: '查看历史记录' }).click()
  const sessions = page.getByRole('dialog', { name: '专注历史' }).getByRole('listitem')
  await expect(sessions).toHaveText([/自由00:\d\d已中断/])
  await page.close()
  await context.setOffline(false)
  await (await context.newPage()).goto('/')
  await expect.poll(() => user.get('/todos/sessions')).toHaveLength(1)
})

test('a user who leaves a running focus session can return to it, and is asked before another one begins', async ({
  page,
  isMobile,
}) => {
  // Opens another page first: if the focus page was opened directly, its back button on a phone doesn't ask whether the
  // countdown should go on.
  const user = await signIn(page, '/profile')
  const { id: first } = await user.post('/todos', todo('读完第三章'))
  const { id: second } = await user.post('/todos', todo('写周报'))
  await page.goto(`/focus?todoId=${first}`)
  await page.getByRole('button', { name: '开始', exact: true }).click()
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '后台继续' }).click()
  await page.goto('/')
  await expect(page.getByRole('button', { name: /读完第三章 · 点击返回/ })).toBeVisible()

  // The floating countdown must not cover any button of a page.
  await page.goto('/custom')
  await page.getByRole('button', { name: '改写读书示例' }).click({ trial: true })
  await page.goto('/todos')
  await page.getByRole('button', { name: '批量删除' }).click()
  await page.getByRole('button', { name: '取消', exact: true }).click()
  await page.getByText('写周报').click()
  if (isMobile) await page.getByRole('button', { name: '开始代办' }).click()
  const question = page.getByRole('dialog', { name: '已有倒计时进行中' })
  await question.getByRole('button', { name: '结束并开始新待办' }).click()
  await expect(page).toHaveURL(new RegExp(second))
  await expect(page.getByRole('button', { name: '开始', exact: true })).toBeVisible()
})

test('a todo that was deleted on another device stays visible until its countdown ends @phone', async ({ page }) => {
  const user = await prepareUser(page)
  const { id } = await user.post('/todos', todo('写周报'))
  await page.goto(`/focus?todoId=${id}`)
  await page.getByRole('button', { name: '开始', exact: true }).click()
  await user.delete(`/todos/${id}`)
  await page.reload()
  await page.getByRole('button', { name: '结束', exact: true }).click()
  await expect(page.getByText('待办不存在')).toBeVisible()
})
