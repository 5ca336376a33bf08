import { expect, test, type Page } from '@playwright/test'
import { expectAccessible, prepareUser, signIn, today, watchConsole } from './signIn'

async function addTodo(page: Page, title: string): Promise<void> {
  await page.getByRole('button', { name: '新建待办' }).click()
  await page.getByRole('dialog').getByLabel('标题').fill(title)
  await page.getByRole('button', { name: '创建' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
}

const todo = (page: Page, title: string) => page.getByRole('listitem').filter({ hasText: title })

test('todos are created and ticked, also offline @phone', async ({ page }) => {
  const complaints = watchConsole(page)
  const user = await signIn(page, '/goals?seg=todos')
  await expect(page.getByText('今天还没有待办')).toBeVisible()
  await addTodo(page, '给绿萝换水')
  await expect(todo(page, '给绿萝换水')).toBeVisible()

  await page.context().setOffline(true)
  await todo(page, '给绿萝换水').getByRole('checkbox').click()
  await addTodo(page, '预约牙医')
  // Imitates the phone app without a connection: its pages are on the device, and only requests to the API fail.
  await page.route('**/api/**', (route) => route.abort('internetdisconnected'))
  await page.context().setOffline(false)
  await page.reload()
  const done = todo(page, '给绿萝换水').getByRole('checkbox', { name: '取消完成' })
  await expect(done).toBeVisible()
  await expect(todo(page, '预约牙医')).toBeVisible()

  await page.unroute('**/api/**')
  await page.reload()
  await expect.poll(async () => JSON.stringify(await user.get('/todos'))).toContain('预约牙医')
  await expect(done).toBeVisible()
  await expect(todo(page, '预约牙医')).toHaveCount(1)
  await expectAccessible(page)
  expect(complaints).toEqual([])
})

test('a request in the chat creates a todo, with a card in the chat @phone', async ({ page }) => {
  await signIn(page)
  const answer = page.locator('[data-message-id]')
  await page.locator('textarea[data-chat-input]').fill('提醒我今天取快递')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(answer.filter({ hasText: '今天：「取快递」' })).toBeVisible()
  await expect(answer.filter({ hasText: '行动 · 待办' })).toContainText('取快递')
  await page.getByRole('link', { name: '查看待办' }).click()
  await expect(todo(page, '取快递')).toBeVisible()
})

test('todos created one after another over a slow connection keep their own titles @phone', async ({ page }) => {
  await signIn(page, '/goals?seg=todos')
  await page.route('**/api/todos', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 500))
    await route.continue()
  })
  await page.getByRole('button', { name: '新建待办' }).click()
  await page.getByLabel('连续创建下一个待办').click()
  await page.getByLabel('标题').focus()
  const titles = ['给绿萝换水', '预约牙医', '买牛奶']
  for (const title of titles) {
    await page.keyboard.insertText(title)
    await page.keyboard.press('Enter')
  }
  await page.keyboard.press('Escape')
  await expect(page.getByRole('listitem').filter({ has: page.getByRole('checkbox') })).toContainText(titles)
})

test('a tab can be tapped while a notice covers it @phone', async ({ page }) => {
  const user = await prepareUser(page)
  await user.post('/todos', { title: '买牛奶', date: today() })
  await page.goto('/goals?seg=todos')
  await page.getByRole('button', { name: '批量删除' }).click()
  await page.getByRole('checkbox', { name: '选择待办：买牛奶' }).click()
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  const notice = page.getByText('已删除', { exact: true })
  await notice.waitFor()
  await page.getByRole('tab', { name: '目标' }).tap()
  // A tap that the notice blocks would only succeed after the notice has disappeared.
  expect(await notice.isVisible()).toBe(true)
  await expect(page.getByText('还没有设立目标')).toBeVisible()
})

test('a todo gets its time by a click on the time axis, and another time by dragging @desktop', async ({ page }) => {
  await signIn(page, '/todos?mode=calendar')
  // At nine o'clock, the line of the current time has the same text, so the first match is used.
  const axisText = page.getByText('09:00', { exact: true }).first()
  // Near the edge of the window, a drag would scroll the page.
  await axisText.evaluate((element) => element.scrollIntoView({ block: 'center' }))
  const { x, y, height } = (await axisText.boundingBox())!
  const nine = { x: x + 200, y: y + height / 2 }
  await page.mouse.click(nine.x, nine.y + 1)
  await page.getByRole('button', { name: '新建', exact: true }).click()
  await page.getByLabel('标题').fill('晨会')
  await page.getByRole('button', { name: '倒计时' }).click()
  await page.getByRole('button', { name: '设置预估时长' }).click()
  await page.getByLabel('预估时长').fill('10')
  await page.getByRole('button', { name: '创建' }).click()
  const block = page.getByRole('button', { name: /^晨会，/ })
  await expect(block).toHaveAccessibleName('晨会，09:00 - 09:30')

  await block.hover()
  await page.mouse.down()
  const from = (await block.boundingBox())!
  await page.mouse.move(from.x + 10, from.y + 30)
  await page.mouse.move(from.x + 10, from.y + from.height / 2 + 44)
  const saved = page.waitForResponse((answer) => answer.request().method() === 'PUT' && answer.ok())
  await page.mouse.up()
  await expect(block).toHaveAccessibleName('晨会，10:00 - 10:30')
  await saved
  await page.reload()
  await expect(block).toHaveAccessibleName('晨会，10:00 - 10:30')
})

test('a todo is dragged with a finger from the list to an hour of the time axis @phone', async ({ page }) => {
  await page.clock.install({ time: new Date(`${today()}T16:20:00`) })
  await (await prepareUser(page)).post('/todos', { title: '给绿萝换水', date: today() })
  await page.goto('/goals?seg=todos&mode=calendar')
  const title = page.getByText('给绿萝换水')
  const hour = page.getByText('15:00', { exact: true })
  await expect(title).toBeInViewport()
  await expect(hour).toBeInViewport()

  const fingers = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove', x: number, y: number) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y }] })
  const from = (await title.boundingBox())!
  const to = (await hour.boundingBox())!
  await touch('touchStart', from.x + 9, from.y + 9)
  // Waits for the long press: a finger that moves at once scrolls the page.
  await page.clock.runFor(300)
  await touch('touchMove', from.x + 9, to.y - 30)
  await touch('touchMove', from.x + 9, to.y + to.height / 2)
  await fingers.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await expect(page.getByRole('button', { name: '给绿萝换水，15:00 - 16:00' })).toBeVisible()
})
