/** The look of the app, which is stored for the account in the same fields that the app sends. */
import { DEFAULT_THEME_ID } from '../../src/shell/theme/builtinThemes.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

type Look = Fields | null

const recordOf = (world: World) =>
  oneRecordPerUser<{ theme: Look; companion?: unknown }>(world, 'appearance', { theme: null, companion: null })

/** The themes before the current one, latest last, whether the user or 小汐 has chosen them. */
const previousThemesOf = (world: World) => oneRecordPerUser<{ themes: Fields[] }>(world, 'wornThemes', { themes: [] })
const MAX_PREVIOUS_THEMES = 20

/**
 * The fields that a theme sets. The user's own settings for glass and typography are not among them, so they stay when
 * a theme is undone.
 */
const themeIn = (look: Look) => ({
  palette: look?.palette ?? DEFAULT_THEME_ID,
  customThemeId: look?.customThemeId ?? null,
  customGlass: look?.customGlass ?? null,
  customMarkdown: look?.customMarkdown ?? null,
})

export const readAppearance = (world: World, userId: string) => recordOf(world).read(userId)

export function changeAppearance(world: World, userId: string, changes: Fields) {
  const appearance = recordOf(world)
  const before = themeIn(appearance.read(userId).theme)
  const changed = appearance.change(userId, changes)
  const now = themeIn(changed.theme)
  // A new account takes over the look of its device. That isn't a change, so no previous theme is stored.
  if (!changes.initialize && (now.palette !== before.palette || now.customThemeId !== before.customThemeId)) {
    const { themes } = previousThemesOf(world).read(userId)
    previousThemesOf(world).change(userId, { themes: [...themes, before].slice(-MAX_PREVIOUS_THEMES) })
  }
  return changed
}

/** Applies a theme. Returns whether that changes anything. */
export function changeTheme(world: World, userId: string, theme: Fields): boolean {
  const { theme: before } = readAppearance(world, userId)
  const worn = { ...before, ...theme }
  if (JSON.stringify(themeIn(worn)) === JSON.stringify(themeIn(before))) return false
  changeAppearance(world, userId, { theme: worn })
  return true
}

/**
 * Goes back to the previous theme. Returns how many earlier themes are left, or `undefined` if there was no previous
 * one.
 */
export function restorePreviousTheme(world: World, userId: string): { left: number } | undefined {
  const { themes } = previousThemesOf(world).read(userId)
  const before = themes.at(-1)
  if (!before) return undefined
  const appearance = recordOf(world)
  appearance.change(userId, { theme: { ...appearance.read(userId).theme, ...before } })
  previousThemesOf(world).change(userId, { themes: themes.slice(0, -1) })
  return { left: themes.length - 1 }
}
