/** Tools that change how the app looks: its theme, and the order of its tabs. Both belong to the account. */
import { z } from 'zod'
import { BUILTIN_THEMES, DEFAULT_THEME_ID, isBuiltinThemeId } from '../../src/shell/theme/builtinThemes.ts'
import { themeBlock } from '../assistant/blocks.ts'
import { quoted } from '../assistant/wording.ts'
import { findOwn } from '../resources/collection.ts'
import { specWith, themesOf } from '../resources/customThemes.ts'
import { COLOR_NAMES, themeColors } from '../resources/themeColors.ts'
import { changeTheme, readAppearance, restorePreviousTheme } from '../settings/appearance.ts'
import { moveTab, TAB_NAMES } from '../settings/navLayout.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { words } from './fields.ts'
import { saveOnce } from './saveOnce.ts'
import { tool } from './Tool.ts'

const UNDO = '不喜欢就说「撤销换肤」。'

/** The name of the theme that the app shows. If the user's own theme was deleted, this is the built-in one. */
function nameOfTheme(world: World, userId: string): string {
  const { theme } = readAppearance(world, userId)
  // `String` turns a missing id into the text 'undefined' or 'null', so the lookup gets a string
  // in any case.
  const own = themesOf(world).find(userId, String(theme?.customThemeId))
  // The `!` holds only while the stored palette is the id of a built-in theme. For an unknown id,
  // `find` returns undefined and the destructuring throws.
  const { name } = BUILTIN_THEMES.find(({ id }) => id === (theme?.palette ?? DEFAULT_THEME_ID))!
  return quoted(own && !own.deletedAt ? (own.name as string) : name)
}

export const applyTheme = tool({
  name: 'apply_app_theme',
  description: '换一个内置的或自制的主题',
  input: z.object({ theme: z.string().describe(BUILTIN_THEMES.map(({ id, name }) => `${id} ${name}`).join('、')) }),
  run({ world, userId }, { theme }) {
    // The look of a built-in theme names the three custom fields as null instead of leaving them
    // out, so that the change itself says that they are to be cleared.
    let look: Fields = { palette: theme, customThemeId: null, customGlass: null, customMarkdown: null }
    if (!isBuiltinThemeId(theme)) {
      // An id that isn't built in can only be one of the user's own themes. Its look carries no
      // palette, just the id and the two parts of its spec.
      const { id, spec } = findOwn(themesOf(world), userId, theme, '主题')
      const { glass, markdown } = spec as ReturnType<typeof specWith>
      look = { customThemeId: id, customGlass: glass, customMarkdown: markdown }
    }
    const isNew = changeTheme(world, userId, look)
    // The name is read after the change, so that the answer names the theme that is now in effect.
    // If nothing changed, the answer leaves out the hint about undoing.
    const name = nameOfTheme(world, userId)
    return { said: isNew ? `换成${name}了。${UNDO}` : `现在就是${name}。` }
  },
})

export const restoreLook = tool({
  name: 'update_app_appearance',
  description: '换回上一个主题',
  input: z.object({}),
  run({ world, userId }) {
    // As in `applyTheme`, the change comes before the name is read. A falsy result means that
    // there was nothing to go back to; otherwise `left` decides whether another step back is
    // offered.
    const undone = restorePreviousTheme(world, userId)
    const name = nameOfTheme(world, userId)
    if (!undone) return { said: `再往前没有换过主题，现在是${name}。` }
    return { said: `换回${name}了。${undone.left ? '还想往前，就再说一次「撤销换肤」。' : ''}` }
  },
})

export const createTheme = tool({
  name: 'create_app_theme',
  description: '按一两种颜色做一个主题',
  input: z.object({
    name: words,
    colors: z.array(z.enum(COLOR_NAMES)).min(1).max(2),
    isDark: z.boolean(),
  }),
  run(context, { name, colors, isDark }) {
    const told = { name, description: '小汐按你说的颜色配的', spec: specWith(themeColors(colors, isDark), isDark) }
    // This saves the theme but doesn't switch to it. `told` serves both as the change to a record
    // that the same request has created before and as the content of a new one.
    const { id } = saveOnce(themesOf(context.world), context, told, () => told)
    return {
      said: `${quoted(name)}配好了，点「应用」就换上。`,
      data: { id, name },
      block: themeBlock(id, name),
    }
  },
})

export const moveNavTab = tool({
  name: 'update_navigation_layout',
  description: '调整标签的顺序',
  input: z.object({ tab: z.enum(TAB_NAMES), place: z.number().int().min(1).max(9) }),
  // `place` counts from 1. The answer lists the order that `moveTab` returns, not the one that was
  // asked for.
  run: ({ world, userId }, { tab, place }) => ({
    said: `好，现在的顺序是：${moveTab(world, userId, tab, place).join('、')}。`,
  }),
})
