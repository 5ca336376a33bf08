import { expect, test, type Page } from '@playwright/test'
import { prepareUser, signIn, watchConsole } from './signIn'

const field = (page: Page) => page.getByRole('textbox', { name: /^和.+聊聊…$/ })

test('the user settles the day on the home page, and opens the chat about goals above it @phone', async ({ page }) => {
  const complaints = watchConsole(page)
  await signIn(page)
  await field(page).fill('#day')
  await page.getByTestId('chat-send-button').click()
  await expect(page.getByText('今天的事都摆好了').last()).toBeVisible()
  await page.reload()

  const decisions = page.getByRole('group', { name: '现在可以这样选' })
  await decisions.getByRole('button', { name: /挪到午后/ }).click()
  await expect(decisions.getByText('季度复盘只差最后一节')).toBeVisible()
  await expect(page.getByRole('group', { name: '云任务运行中' })).toBeVisible()

  const plan = page.getByRole('group', { name: '今日计划' })
  const call = plan.getByRole('listitem').filter({ hasText: '给妈妈回电话' })
  await page.context().setOffline(true)
  await call.getByRole('checkbox').click()
  await expect(call.getByRole('checkbox', { name: '取消完成' })).toBeVisible()
  await page.context().setOffline(false)

  await field(page).fill('写到一半')
  await page.evaluate(() => window.history.pushState({}, '', '/?sessionId=goal-create'))
  await expect(page.getByRole('heading', { name: '目标教练' })).toBeVisible()
  await expect(field(page)).toHaveValue('我想创建一个目标')
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page.getByRole('heading', { name: '目标教练' })).toBeHidden()
  await expect(field(page)).toHaveValue('写到一半')
  await expect(call.getByRole('checkbox', { name: '取消完成' })).toBeVisible()

  await page.evaluate(() => window.history.pushState({}, '', '/?message=那件事'))
  await expect(field(page)).toHaveValue('写到一半\n\n那件事')
  await expect(page).toHaveURL(/\/$/)
  expect(complaints).toEqual([])
})

test('the outline of the chat is shown before the code of the app has loaded @phone', async ({ page }) => {
  await prepareUser(page)
  await page.route(/\.js$/, () => new Promise(() => undefined))
  await page.goto('/', { waitUntil: 'commit' })
  const outline = page.locator('#root [aria-busy]')
  await expect(outline).toBeVisible()
  const composer = await outline.locator('[data-slot=skeleton]').last().boundingBox()
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await page.reload()
  const field = page.locator('[data-chat-dock-input]')
  await expect(field).toBeVisible()
  expect(Math.abs((await field.boundingBox())!.y - composer!.y)).toBeLessThan(4)
})
