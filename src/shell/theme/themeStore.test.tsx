/*
 * Tests the appearance store from app start onwards, checking both its state and what ends up on
 * the document element. Each test fills localStorage and the session first and then loads fresh
 * copies of the modules, because the store reads its saved record while it is being created. After
 * that the tests call the store's actions and compare palette, glass, custom theme and typography,
 * the last of which lives in a separate store.
 */
import { saveAuthSession, type SessionUserSnapshot } from '@/auth/sessionRecord'

/**
 * Its typography, 'magazine', differs from the 'default' and 'classic' used elsewhere here, so a
 * test can tell whether the theme has set it.
 */
const spec = {
  version: 2,
  mode: 'light',
  colors: {
    background: '#fbf5ea',
    foreground: '#3b2f24',
    card: '#fffdf8',
    cardForeground: '#3b2f24',
    primary: '#b4622d',
    primaryForeground: '#ffffff',
    muted: '#f1e7d6',
    mutedForeground: '#5a4c3d',
    border: '#e8dcc8',
    accent: '#e6c79c',
  },
  radius: 18,
  glass: true,
  markdown: 'magazine',
  iconStroke: 1.8,
  iconTile: true,
} as const
/**
 * The user id decides whether `applyCustom` accepts the theme; a second id gives a distinct theme
 * of the same account.
 */
const themeOf = (userId: string, id = 'cream') => ({ id, userId, name: '奶油', spec, assets: [] })
const root = document.documentElement

/** Starts the app with this appearance in its storage. */
async function start(look: object | string | null, userId?: string) {
  localStorage.clear()
  // A string is stored as it is, which makes a damaged record possible; an object is wrapped in
  // the envelope that zustand's `persist` expects.
  if (look) localStorage.setItem('velmorine-theme', typeof look === 'string' ? look : stored(look))
  if (userId) saveAuthSession('token', { id: userId, username: userId } as SessionUserSnapshot)
  // Without the reset, the import below would return the store of the preceding test, which has
  // already read its record.
  vi.resetModules()
  const { useThemeStore } = await import('./themeStore')
  const { useMarkdownThemeStore } = await import('./markdownTheme')
  // `applyCustom` compares the theme's user with this field, which starts as null. Without it,
  // even the user's own theme would be refused.
  useThemeStore.setState({ _accountId: userId ?? null })
  return {
    look: () => {
      const { theme, glass, custom } = useThemeStore.getState()
      return { theme, glass, custom: custom?.id, markdown: useMarkdownThemeStore.getState().mdTheme }
    },
    store: useThemeStore.getState,
  }
}
/**
 * The version has to equal the one in the store's options: `persist` doesn't use a record of
 * another version when there is no migration.
 */
const stored = (state: object) => JSON.stringify({ state, version: 0 })

test.each([
  ['nothing', null, { theme: 'purple', glass: true }],
  ['a palette', { theme: 'forest', glass: false }, { theme: 'forest', glass: false }],
  ['unknown values', { theme: 'ocean', glass: null }, { theme: 'purple', glass: true }],
  ['a damaged record', '{"state":', { theme: 'purple', glass: true }],
  ['a custom theme', { custom: themeOf('ann') }, { theme: 'purple', glass: true, custom: 'cream' }],
  ["another account's theme", { theme: 'rose', custom: themeOf('bob') }, { theme: 'rose', glass: true }],
  ['an invalid theme', { custom: { ...themeOf('ann'), spec: {} } }, { theme: 'purple', glass: true }],
])('the app starts with %s in its storage', async (_, look, expected) => {
  const app = await start(look, 'ann')
  expect(app.store()._hasHydrated).toBe(true)
  // `expected` comes last, so a row overrides these defaults. The typography is 'default' even for
  // the restored custom theme, whose spec says 'magazine': applying a theme sets it, restoring one
  // doesn't.
  expect(app.look()).toEqual({ custom: undefined, markdown: 'default', ...expected })
  // With a custom theme the attribute holds 'light', like the mode in its spec, and not the stored
  // palette 'purple'.
  expect(root.dataset).toMatchObject({
    theme: 'custom' in expected ? 'light' : expected.theme,
    glass: expected.glass ? 'on' : 'off',
  })
})

test('without a session no custom theme is shown', async () => {
  const app = await start({ custom: themeOf('ann') })
  expect(app.look().custom).toBeUndefined()
})

test('the appearance can be changed even if the browser refuses to store it', async () => {
  vi.spyOn(Storage.prototype, 'getItem').mockImplementation(() => {
    throw new Error('blocked')
  })
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('blocked')
  })
  // Started without a look or user, because `start` would otherwise call the blocked `setItem`
  // itself and fail before the import.
  const app = await start(null).finally(() => vi.restoreAllMocks())
  app.store().setTheme('amber')
  expect(app.store()._hasHydrated).toBe(true)
  expect(root.dataset.theme).toBe('amber')
})

test('a custom theme can be undone once, with palette, glass and typography', async () => {
  const app = await start({ theme: 'forest', glass: false }, 'ann')
  app.store().setMarkdown('digest')
  const before = app.look()
  // The account is checked before anything is set, so `before` still describes the state to which
  // `undo` has to return.
  expect(() => app.store().applyCustom(themeOf('bob'))).toThrow('主题账号不匹配')

  app.store().applyCustom(themeOf('ann'))
  expect(app.look()).toMatchObject({ custom: 'cream', markdown: 'magazine' })
  expect(root.style.getPropertyValue('--radius')).toBe('18px')

  app.store().undo()
  expect(app.look()).toEqual(before)
  expect(root.style.getPropertyValue('--radius')).toBe('')
  app.store().setTheme('rose')
  // The first `undo` has emptied `previous` and `setTheme` doesn't fill it, so this call returns
  // early and 'rose' stays.
  app.store().undo()
  expect(app.look().theme).toBe('rose')
})

test('after two custom themes the typography from before both is restored', async () => {
  const app = await start(null, 'ann')
  app.store().setMarkdown('classic')
  app.store().applyCustom(themeOf('ann'))
  // The first theme saved 'classic' as the typography to restore. The second finds a custom theme
  // in place and keeps that value instead of saving 'magazine'.
  app.store().applyCustom(themeOf('ann', 'tide'))
  app.store().clearCustom()
  expect(app.look()).toMatchObject({ custom: undefined, markdown: 'classic' })
})

test('a palette replaces the custom theme, and the account is informed once', async () => {
  const app = await start({ custom: themeOf('ann') }, 'ann')
  // Imported here, after the modules were reset, to get the same copy as the store.
  const { onAppearanceChange } = await import('@/shell/theme/appearanceBus')
  const told = vi.fn()
  onAppearanceChange(told)
  // `setTheme` removes the custom theme silently and then reports palette and custom together,
  // hence one call and not two.
  app.store().setTheme('dark')
  expect(told).toHaveBeenCalledTimes(1)
  expect(root.dataset.theme).toBe('dark')
  expect(root.style.getPropertyValue('--background')).toBe('')
  expect(root.dataset.themeKeys).toBeUndefined()
})

test('switching off glass changes the custom theme itself', async () => {
  const app = await start({ custom: themeOf('ann') }, 'ann')
  app.store().setGlass(false)
  expect(app.store().custom?.spec.glass).toBe(false)
  expect(root.dataset.glass).toBe('off')
  expect(root.style.getPropertyValue('--surface-overlay-blur')).toBe('none')
})
