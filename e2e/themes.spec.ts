import { expect, test, type Page } from '@playwright/test'
import { drawPicture } from '../server/scenes/drawPicture'
import { themeVariables } from '../src/shell/theme/themeFormat.ts'
import { newPhone, prepareUser, signIn, watchConsole } from './signIn'

const spec = {
  version: 2,
  mode: 'light',
  colors: {
    background: '#FBF5EA',
    foreground: '#3b2f24',
    card: '#fffdf8',
    cardForeground: '#e0d0c0',
    primary: '#b4622d',
    primaryForeground: '#ffffff',
    muted: '#f1e7d6',
    mutedForeground: '#5a4c3d',
    border: '#e8dcc8',
    accent: '#e6c79c',
  },
  radius: 18,
  glass: false,
  markdown: 'magazine',
  iconStroke: 1.8,
  iconTile: true,
}
const html = (page: Page) => page.locator('html')

/** Opens a page without any script of the app. The storage has a user's custom theme and a signed-in user. */
async function openBare(page: Page, custom: object, userId: string) {
  await page.addInitScript(
    ([look, session]) => {
      localStorage.setItem('velmorine-theme', look!)
      localStorage.setItem('auth_session', session!)
    },
    [JSON.stringify({ state: { theme: 'forest', custom }, version: 0 }), JSON.stringify({ user: { id: userId } })],
  )
  await page.route('**/assets/*.js', (route) => route.abort())
  await page.goto('/login')
}

test('a custom theme is applied before any script of the app, exactly as the app would apply it @phone', async ({
  page,
}) => {
  await openBare(page, { id: 'cream', userId: 'ann', spec }, 'ann')
  const painted = await html(page).evaluate(({ style, dataset }) =>
    Object.fromEntries(dataset.themeKeys!.split(',').map((name) => [name, style.getPropertyValue(name)])),
  )
  expect(painted).toEqual(themeVariables(spec))
  expect(Object.keys(painted)).toHaveLength(38)
})

for (const [what, userId, colors] of [
  ["another account's theme", 'bob', spec.colors],
  ['an invalid theme', 'ann', { ...spec.colors, accent: '#FFF' }],
] as const)
  test(`${what} is never applied @desktop`, async ({ page }) => {
    await openBare(page, { id: 'cream', userId: 'ann', spec: { ...spec, colors } }, userId)
    await expect(html(page)).toHaveAttribute('data-theme', 'forest')
    expect(await html(page).getAttribute('data-custom-theme')).toBeNull()
    expect(await html(page).evaluate(({ style }) => style.getPropertyValue('--background'))).toBe('')
  })

test('when the storage throws, the scripts in the page still apply the default look @phone', async ({ page }) => {
  const complaints = watchConsole(page)
  await page.addInitScript(() => {
    const refuse = () => {
      throw new Error('blocked')
    }
    Object.assign(Storage.prototype, { getItem: refuse, setItem: refuse })
  })
  await page.route('**/assets/*.js', (route) => route.abort())
  await page.goto('/login')
  await expect(html(page)).toHaveAttribute('data-glass', 'on')
  await expect(html(page)).toHaveAttribute('data-layout', /./)
  expect(await html(page).getAttribute('data-theme')).toBeNull()
  await expect(html(page)).toHaveCSS('background-color', 'rgb(17, 16, 25)')
  expect(complaints).toEqual([])
})

/**
 * Opens the page with the themes on a new device, and waits until the account's theme is loaded. Otherwise it would
 * replace the theme that the test chooses.
 */
async function openThemes(page: Page, phone?: string) {
  const user = await prepareUser(page, phone)
  const ownLook = page.waitForResponse('**/users/me/appearance')
  await page.goto('/profile/theme')
  await ownLook
  return user
}

test('a theme is previewed, applied and undone @phone', async ({ page }) => {
  const user = await openThemes(page)
  await page.getByRole('button', { name: '森林' }).click()
  await page.getByRole('button', { name: '应用主题' }).click()
  await expect(html(page)).toHaveAttribute('data-theme', 'forest')

  const { id } = await user.post('/users/me/themes', { name: '奶油猫咪', spec })
  await page.goto(`/profile/theme?themeId=${id}`)
  const sheet = page.getByRole('dialog', { name: '奶油猫咪' })
  await expect(sheet.locator('[data-velmorine-icon]').first()).toHaveCSS('stroke-width', '1.8px')
  await sheet.getByRole('button', { name: '应用主题' }).click()
  await expect(html(page)).toHaveAttribute('data-custom-theme', id)
  await expect(html(page)).toHaveAttribute('data-md-theme', 'magazine')

  // The toast has a button to undo too, but on a slow machine it may disappear before the click.
  await page.getByRole('button', { name: '撤销本次应用' }).click()
  await expect(html(page)).toHaveAttribute('data-theme', 'forest')
  await expect(html(page)).toHaveAttribute('data-md-theme', 'default')
  await expect(page.getByRole('button', { name: '撤销本次应用' })).toBeHidden()
})

test('a palette chosen offline is synced to another browser @desktop', async ({ page, context, browser }) => {
  const phone = newPhone()
  await openThemes(page, phone)
  await expect(page.getByRole('button', { name: '正在使用' })).toBeVisible()
  await context.setOffline(true)
  await page.getByRole('button', { name: '马卡龙' }).click()
  await page.getByRole('button', { name: '应用主题' }).click()
  await expect(html(page)).toHaveAttribute('data-theme', 'rose')
  const accepted = page.waitForResponse((answer) => answer.request().method() === 'PATCH' && answer.ok())
  await context.setOffline(false)
  await accepted

  const other = await (await browser.newContext()).newPage()
  await signIn(other, '/', phone)
  await expect(html(other)).toHaveAttribute('data-theme', 'rose')
  await other.context().close()
})

test('a tall picture used as an icon does not change the shape of the tab bar @phone', async ({ page }) => {
  const user = await prepareUser(page)
  const buffer = Buffer.from(drawPicture(9, 30))
  const { id: memory } = await user.upload('/upload/image', { name: '江面.png', mimeType: 'image/png', buffer })
  const { id: customThemeId } = await user.post('/users/me/themes', {
    name: '江',
    spec: { ...spec, icons: { memory } },
  })
  await user.patch('/users/me/appearance', {
    theme: { palette: 'purple', glass: true, markdown: 'default', customThemeId },
  })
  await page.goto('/notes')
  const icon = page.getByRole('navigation', { name: '底部导航' }).locator('img')
  await expect(icon).toBeVisible()
  expect(await icon.boundingBox()).toMatchObject({ width: 22, height: 22 })
})
