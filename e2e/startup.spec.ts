import { expect, test, type Page } from '@playwright/test'
import { newPhone, prepareUser, signIn } from './signIn'

/** From now on, the server seems to have a newer release than the page. */
const updateServer = (page: Page) =>
  page.route('/', async (route) => {
    if (route.request().resourceType() !== 'fetch') return route.continue()
    const answer = await route.fetch()
    const body = (await answer.text()).replace(/assets\/index-/, 'assets/index-newer-')
    return route.fulfill({ response: answer, body })
  })

test('a connection that fails briefly while the app loads leads neither to an empty page nor to one without styles @phone', async ({
  page,
}) => {
  const lost = new Set(['index', 'style'])
  await page.route(/assets\/(index|style)-/, (route) => {
    const [, name] = /assets\/(\w+)-/.exec(route.request().url())!
    return lost.delete(name!) ? route.abort() : route.continue()
  })
  await signIn(page)
  await expect(page.locator('textarea[data-chat-input]')).toBeVisible()
  expect(lost.size).toBe(0)
  await expect(page.locator('body')).toHaveCSS('margin', '0px')
})

test('a todo written offline is sent, although the first request for the code that sends it had failed @phone', async ({
  page,
  context,
}) => {
  let requests = 0
  await page.route('**/assets/offlineEngine-*.js', (route) => (requests++ ? route.continue() : route.abort()))
  const user = await signIn(page, '/goals?seg=todos')
  await expect.poll(() => requests).toBeGreaterThan(0)
  await page.getByRole('button', { name: '新建待办' }).click()
  await page.getByRole('dialog').getByLabel('标题').fill('预约牙医')
  await context.setOffline(true)
  await page.getByRole('button', { name: '创建' }).click()
  await expect(page.getByRole('listitem').filter({ hasText: '预约牙医' })).toBeVisible()
  expect(await user.get('/todos')).toEqual([])
  await context.setOffline(false)
  await expect.poll(() => user.get('/todos')).toEqual([expect.objectContaining({ title: '预约牙医' })])
})

test('a tab from before an update asks for a refresh at cards and pages that it cannot load, and one press reloads it @phone', async ({
  page,
}) => {
  // The files of the old release are no longer on the server.
  await page.route(/assets\/(HabitCard|StorageManagementPage)-/, (route) => route.fulfill({ status: 404 }))
  const phone = newPhone()
  await prepareUser(page, phone)
  const ofNewKind = { type: 'card', card: { type: 'aquarium' }, role: 'system', source: 'chat', sessionId: 'chat' }
  const records = [{ ...ofNewKind, content: '', timestamp: new Date().toISOString() }]
  await page.request.post('/api/_test/records', { data: { phone, table: 'messages', records } })
  await updateServer(page)
  await page.goto('/')
  const cards = page.locator('#main-content').getByText('应用已更新，刷新后可见')
  await expect(cards).toHaveCount(1)
  await page.locator('textarea[data-chat-input]').fill('#card habit')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(cards).toHaveCount(2)

  await page.evaluate(() => {
    history.pushState(null, '', '/profile/storage')
    window.dispatchEvent(new PopStateEvent('popstate'))
  })
  await expect(page.getByRole('heading', { name: '应用已更新' })).toBeVisible()
  const isLoadedAnew = page.waitForEvent('load')
  await page.locator('#main-content').getByRole('button', { name: '刷新' }).click()
  await isLoadedAnew
})

test('a page that the back button restores after an update reloads itself, unless the user has written something', async ({
  page,
}) => {
  await signIn(page)
  const composer = page.locator('textarea[data-chat-input]')
  await expect(composer).toBeVisible()
  await updateServer(page)
  const comeBack = () =>
    page.evaluate(() => window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })))
  const isLoadedAnew = page.waitForEvent('load')
  await comeBack()
  await isLoadedAnew

  await composer.fill('半句')
  await comeBack()
  await expect(page.getByRole('button', { name: '刷新', exact: true })).toBeVisible()
  await expect(composer).toHaveValue('半句')
})
