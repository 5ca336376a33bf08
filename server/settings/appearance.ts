/** The look that follows the account, as the app sends it. */
import { DEFAULT_THEME_ID } from '../../src/shell/theme/builtinThemes.ts'
import { ownRecord } from '../storage/ownRecord.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

type Look = Fields | null

const recordOf = (world: World) =>
  ownRecord<{ theme: Look; companion?: unknown }>(world, 'appearance', { theme: null, companion: null })

/** Themes worn before, the latest last, whether they were chosen by hand or put on by 小汐. */
const wornOf = (world: World) => ownRecord<{ themes: Fields[] }>(world, 'wornThemes', { themes: [] })
const MOST_WORN = 20

/** Glass and typography are no part of it: taking a theme off leaves them as they are. */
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
  // A new account takes over what its device shows already.
  if (!changes.initialize && (now.palette !== before.palette || now.customThemeId !== before.customThemeId)) {
    const { themes } = wornOf(world).read(userId)
    wornOf(world).change(userId, { themes: [...themes, before].slice(-MOST_WORN) })
  }
  return changed
}

/** Whether that changes anything. */
export function wear(world: World, userId: string, theme: Fields): boolean {
  const { theme: before } = readAppearance(world, userId)
  const worn = { ...before, ...theme }
  if (JSON.stringify(themeIn(worn)) === JSON.stringify(themeIn(before))) return false
  changeAppearance(world, userId, { theme: worn })
  return true
}

/** One step back, and how many are left; nothing where there was no other. */
export function takeOff(world: World, userId: string): { left: number } | undefined {
  const { themes } = wornOf(world).read(userId)
  const before = themes.at(-1)
  if (!before) return undefined
  const appearance = recordOf(world)
  appearance.change(userId, { theme: { ...appearance.read(userId).theme, ...before } })
  wornOf(world).change(userId, { themes: themes.slice(0, -1) })
  return { left: themes.length - 1 }
}
