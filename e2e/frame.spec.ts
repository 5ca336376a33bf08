import { expect, test } from '@playwright/test'
import { expectAccessible, prepareUser, signIn, watchConsole } from './signIn'

test('the saved theme is applied before any script of the app has loaded @phone', async ({ page }) => {
  await page.addInitScript(() => {
    localStorage.setItem('velmorine-theme', '{"state":{"theme":"forest","glass":false},"version":0}')
  })
  await page.route('**/assets/*.js', (route) => route.abort())
  await page.goto('/login')
  await expect(page.locator('html')).toHaveAttribute('data-theme', 'forest')
  await expect(page.locator('html')).toHaveAttribute('data-glass', 'off')
})

test('a tab keeps its state while the user is on another tab', async ({ page, isMobile }) => {
  const complaints = watchConsole(page)
  await signIn(page)
  const field = page.getByRole('textbox', { name: /聊聊/ })
  await field.fill('还没写完的话')
  const navigation = page.getByRole('navigation', { name: isMobile ? '底部导航' : '主导航' })
  await navigation.getByRole('link', { name: '记忆', exact: true }).click()
  await expect(page).toHaveURL(/\/notes/)
  await expect(field).toBeHidden()
  await navigation.getByRole('link', { name: '助理', exact: true }).click()
  await expect(field).toHaveValue('还没写完的话')
  expect(complaints).toEqual([])
})

test('the command palette opens a page by keyboard @desktop', async ({ page }) => {
  await signIn(page)
  await expect(page.getByRole('button', { name: /快速跳转/ })).toBeVisible()
  await page.keyboard.press('Control+k')
  const palette = page.getByRole('dialog', { name: '命令面板' })
  await expect(palette.getByRole('option')).not.toHaveCount(0)
  await page.keyboard.type('主题与排版')
  await page.keyboard.press('Enter')
  await expect(page).toHaveURL(/\/profile\/theme$/)
  await expect(palette).toBeHidden()
})

for (const path of [
  '/',
  '/goals',
  '/profile/graph',
  '/profile',
  '/profile/security',
  '/profile/nav-layout',
  '/profile/theme',
])
  test(`${path} has no accessibility violations`, async ({ page }) => {
    await signIn(page, path)
    // Waits for the title of the page. The settings' navigation shows other headings before the page is loaded.
    await expect(page.getByRole('heading', { level: 1 }).first()).toBeVisible()
    await expectAccessible(page)
  })

test('a page that was never opened shows its title offline, and loads by itself when the connection is back @phone', async ({
  page,
}) => {
  await page.route('**/assets/NavLayoutSettingsPage*', (route) => route.abort('internetdisconnected'))
  await signIn(page, '/profile')
  await expect(page.getByRole('heading', { name: '个人中心' }).first()).toBeVisible()
  const entry = page.getByText('导航与标签', { exact: true }).first()
  await expect(entry).toBeVisible()
  await page.context().setOffline(true)
  await entry.click()
  await expect(page.getByText('这个页面还没有打开过')).toBeVisible()
  await expect(page).toHaveTitle('导航与标签 - 岚汐记')
  await page.unroute('**/assets/NavLayoutSettingsPage*')
  await page.context().setOffline(false)
  await expect(page.getByRole('heading', { name: '导航与标签' }).first()).toBeVisible()
  await expect(page.getByText('这个页面还没有打开过')).toBeHidden()
})

test('a file beside the page moves into a dialog in a narrow window, and is hidden while the settings are open @desktop', async ({
  page,
}) => {
  const user = await prepareUser(page)
  await user.upload('/upload/file', { name: '信.txt', mimeType: 'text/plain', buffer: Buffer.from('江边见') })
  await page.goto('/drive')
  await page.getByText('信.txt').click()
  const pane = page.getByRole('complementary', { name: '详情面板' })
  await expect(pane.getByText('江边见')).toBeVisible()
  await page.setViewportSize({ width: 800, height: 900 })
  await expect(page.getByRole('dialog').getByText('江边见')).toBeVisible()
  await page.setViewportSize({ width: 1440, height: 900 })
  await expect(pane.getByText('江边见')).toBeVisible()
  // The settings need the room of the pane, so it is hidden until the user leaves them.
  const places = page.getByRole('complementary').getByRole('link')
  await places.filter({ hasText: '我的' }).click()
  await expect(pane).toBeHidden()
  await places.filter({ hasText: '行动' }).click()
  await expect(pane.getByText('江边见')).toBeVisible()
})
