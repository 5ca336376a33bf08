import { forgetUnheardChanges, type LookPart } from '@/shell/theme/appearanceBus'
import { applyThemeToDocument, type CustomTheme } from '@/shell/theme/applyThemeToDocument'
import { DEFAULT_THEME_ID, isBuiltinThemeId } from '@/shell/theme/builtinThemes'
import { useMarkdownThemeStore } from '@/shell/theme/markdownTheme'
import { clearThemeAssetCache } from '@/shell/theme/themeAssetCache'
import { useThemeStore } from '@/shell/theme/themeStore'

/** The appearance as the account stores it. */
export interface AppearanceSettings {
  palette: string
  customThemeId: string | null
  glass: boolean
  /** The typography that is used without a custom theme. */
  markdown: string
  /** The glass effect and the typography of the custom theme; null without one. */
  customGlass: boolean | null
  customMarkdown: string | null
}

export const DEFAULT_APPEARANCE: AppearanceSettings = {
  palette: DEFAULT_THEME_ID,
  customThemeId: null,
  glass: true,
  markdown: 'default',
  customGlass: null,
  customMarkdown: null,
}

export function currentAppearance(): AppearanceSettings {
  const { theme, glass, custom, builtinMarkdown } = useThemeStore.getState()
  const { mdTheme } = useMarkdownThemeStore.getState()
  return {
    palette: theme,
    customThemeId: custom?.id ?? null,
    glass,
    markdown: custom ? builtinMarkdown : mdTheme,
    customGlass: custom ? custom.spec.glass : null,
    customMarkdown: custom ? mdTheme : null,
  }
}

/**
 * Returns the settings that have to be sent to the account after the user has changed `parts`. A custom theme has its
 * own glass effect and typography.
 */
export function changedLook(parts: readonly LookPart[]): Partial<AppearanceSettings> {
  const { palette, customThemeId, glass, markdown, customGlass, customMarkdown } = currentAppearance()
  const hasCustom = customThemeId !== null
  return {
    ...(parts.includes('palette') && { palette }),
    ...(parts.includes('custom') && { customThemeId, customGlass, customMarkdown }),
    ...(parts.includes('glass') && { glass, ...(hasCustom && { customGlass }) }),
    ...(parts.includes('markdown') && (hasCustom ? { customMarkdown } : { markdown })),
  }
}

export const sameAppearance = (one: AppearanceSettings, other: AppearanceSettings): boolean =>
  (Object.keys(DEFAULT_APPEARANCE) as (keyof AppearanceSettings)[]).every((field) => one[field] === other[field])

/** Resets the appearance when the device gets another user, or none. */
export function resetAppearanceOwner(owner: string | null): void {
  const { _appearanceOwnerId, custom } = useThemeStore.getState()
  if (_appearanceOwnerId === owner) return
  forgetUnheardChanges()
  if (custom) clearThemeAssetCache(custom.userId)
  useThemeStore.setState({
    _appearanceOwnerId: owner,
    theme: DEFAULT_THEME_ID,
    glass: true,
    builtinMarkdown: 'default',
    custom: null,
    previous: null,
  })
  useMarkdownThemeStore.getState().setMdTheme('default')
  applyThemeToDocument(null, DEFAULT_THEME_ID, true)
}

/** Applies the appearance of the account. It isn't a change by the user, so nothing is sent back. */
export function showAppearance(remote: AppearanceSettings, custom: CustomTheme | null): void {
  const isSame = sameAppearance(remote, currentAppearance())
  const theme = isBuiltinThemeId(remote.palette) ? remote.palette : DEFAULT_THEME_ID
  const markdown = useMarkdownThemeStore.getState()
  markdown.setMdTheme(custom ? (remote.customMarkdown ?? custom.spec.markdown) : remote.markdown)
  useThemeStore.setState((state) => ({
    custom,
    theme,
    glass: remote.glass,
    builtinMarkdown: remote.markdown as typeof state.builtinMarkdown,
    previous: isSame ? state.previous : null,
  }))
  applyThemeToDocument(custom, theme, remote.glass)
}
