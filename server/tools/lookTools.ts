/** How the app looks: its theme, and the order of its tabs. Both belong to the account. */
import { z } from 'zod'
import { BUILTIN_THEMES } from '../../src/shell/theme/builtinThemes.ts'
import { themeBlock } from '../chat/blocks.ts'
import { findOwn } from '../resources/collection.ts'
import { specWith, themesOf } from '../resources/proposedThemes.ts'
import { COLOR_NAMES, themeColors } from '../resources/themeColors.ts'
import { canTakeOff, takeOff, wear } from '../settings/appearance.ts'
import { moveTab, TAB_NAMES } from '../settings/navLayout.ts'
import { quoted } from '../steward/wording.ts'
import { words } from './fields.ts'
import { keepOnce } from './keepOnce.ts'
import { tool } from './Tool.ts'

/**
 * Changes the theme and the tab order for the account, and makes new themes from colours.
 * `applyTheme` puts a theme on through `wear`, and `restoreLook` goes back through `takeOff`.
 * `createTheme` merely stores a theme and offers it in a block; it isn't worn until the user
 * applies it. `undoTheme` changes nothing on the server and leaves the work to the device.
 */
const UNDO = '不喜欢就说「撤销换肤」。'

export const applyTheme = tool({
  name: 'apply_app_theme',
  about: '换一个内置的或自制的主题',
  input: z.object({ theme: z.string() }),
  run({ world, userId }, { theme }) {
    // Built-in ids are tried first, so a theme of the user's own is looked up only if no built-in
    // one has this id.
    const known = BUILTIN_THEMES.find(({ id }) => id === theme)
    if (known) {
      // The nulls replace the three custom fields that the branch below sets, so that no part of a
      // custom theme is passed on with the built-in palette.
      wear(world, userId, { palette: known.id, customThemeId: null, customGlass: null, customMarkdown: null })
      return { said: `换成「${known.name}」了。${UNDO}` }
    }
    const { id, name, spec } = findOwn(themesOf(world), userId, theme, '主题')
    // The cast isn't checked at run time: it relies on stored specs having the shape that
    // `specWith` returns.
    const { glass, markdown } = spec as ReturnType<typeof specWith>
    wear(world, userId, { customThemeId: id, customGlass: glass, customMarkdown: markdown })
    return { said: `换成${quoted(name as string)}了。${UNDO}` }
  },
})

export const restoreLook = tool({
  name: 'update_app_appearance',
  about: '换回小汐换主题之前的样子',
  input: z.object({}),
  run({ world, userId }) {
    // This has to be asked before `takeOff`, so that the user hears when there is nothing to go
    // back to.
    if (!canTakeOff(world, userId)) return { said: '没有可以撤销的换肤。' }
    takeOff(world, userId)
    return { said: '换回原来的样子了。' }
  },
})

export const undoTheme = tool({
  name: 'undo_app_theme_on_device',
  about: '撤销在这台设备上刚应用的主题',
  input: z.object({}),
  run: () => ({ said: '好，我去撤销刚才的换肤。', device: {} }),
})

export const createTheme = tool({
  name: 'create_app_theme',
  about: '按一两种颜色做一个主题',
  input: z.object({
    name: words,
    colors: z.array(z.enum(COLOR_NAMES)).min(1).max(2),
    isDark: z.boolean(),
    missing: words.optional(),
  }),
  run(asked, { name, colors, isDark, missing }) {
    const told = { name, description: '小汐按你说的颜色配的', spec: specWith(themeColors(colors, isDark), isDark) }
    // `told` already holds all the fields, so it also serves as the complete record. A repeated
    // request with the same `clientId` updates its theme and keeps the id, instead of adding
    // another.
    const { id } = keepOnce(themesOf(asked.world), asked, told, () => told)
    const honest = missing ? `${missing}我还画不了，先留了干净的底色。` : ''
    return {
      said: `${quoted(name)}配好了，点「应用」就换上。${honest}`,
      data: { id, name },
      block: themeBlock(id, name),
    }
  },
})

export const moveNavTab = tool({
  name: 'update_navigation_layout',
  about: '调整标签的顺序',
  input: z.object({ tab: z.enum(TAB_NAMES), place: z.number().int().min(1).max(9) }),
  // `place` counts from 1. The answer reads out the order that `moveTab` returns, not the one
  // asked for.
  run: ({ world, userId }, { tab, place }) => ({
    said: `好，现在的顺序是：${moveTab(world, userId, tab, place).join('、')}。`,
  }),
})

export const lookTools = [applyTheme, restoreLook, undoTheme, createTheme, moveNavTab]
