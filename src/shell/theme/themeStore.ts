import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { deviceStorage } from '@/core/storage/deviceStorage'
import { emitAppearanceChange, type LookPart } from '@/shell/theme/appearanceBus'
import { applyThemeToDocument, type CustomTheme } from './applyThemeToDocument'
import { DEFAULT_THEME_ID, type BuiltinThemeId } from './builtinThemes'
import { useMarkdownThemeStore } from './markdownTheme'
import { restoreAppearance } from './restoreAppearance'
import { normalizeThemeSpec, type MarkdownThemeId } from './themeFormat'

interface Appearance {
  custom: CustomTheme | null
  theme: BuiltinThemeId
  glass: boolean
}

export interface ThemeState extends Appearance {
  /** The appearance to which `undo` returns. It is lost at a reload. */
  previous: (Appearance & { markdown: MarkdownThemeId }) | null
  /** The typography to restore when the custom theme is removed. */
  builtinMarkdown: MarkdownThemeId
  /** The account whose custom themes may be applied; null while signed out. */
  _accountId: string | null
  /** The user who has chosen this appearance. */
  _appearanceOwnerId?: string | null
  _hasHydrated: boolean
  applyCustom: (theme: CustomTheme) => void
  undo: () => void
  clearCustom: (notify?: boolean) => void
  setTheme: (theme: BuiltinThemeId) => void
  setGlass: (glass: boolean) => void
  setMarkdown: (preset: MarkdownThemeId) => void
  setHasHydrated: (value: boolean) => void
}

const changed = (...parts: LookPart[]): void => emitAppearanceChange({ kind: 'theme', parts })
const markdownNow = (): MarkdownThemeId => useMarkdownThemeStore.getState().mdTheme
const setMarkdownNow = (preset: MarkdownThemeId): void => useMarkdownThemeStore.getState().setMdTheme(preset)

/** The appearance of this device: a palette with or without glass, or a custom theme. */
export const useThemeStore = create<ThemeState>()(
  persist(
    (set, get) => ({
      theme: DEFAULT_THEME_ID,
      glass: true,
      custom: null,
      previous: null,
      builtinMarkdown: 'default',
      _accountId: null,
      _hasHydrated: false,

      applyCustom: (theme) => {
        const now = get()
        if (theme.userId !== now._accountId) throw new Error('主题账号不匹配')
        const custom = { ...theme, spec: normalizeThemeSpec(theme.spec) }
        const markdown = markdownNow()
        set({
          custom,
          previous: { custom: now.custom, theme: now.theme, glass: now.glass, markdown },
          builtinMarkdown: now.custom ? now.builtinMarkdown : markdown,
        })
        setMarkdownNow(custom.spec.markdown)
        applyThemeToDocument(custom, now.theme, now.glass)
        changed('custom')
      },

      undo: () => {
        const { previous } = get()
        if (!previous) return
        const { markdown, ...appearance } = previous
        set({ ...appearance, previous: null })
        setMarkdownNow(markdown)
        applyThemeToDocument(appearance.custom, appearance.theme, appearance.glass)
        changed('palette', 'custom', 'glass', 'markdown')
      },

      clearCustom: (notify = true) => {
        const { custom, builtinMarkdown, theme, glass } = get()
        set({ custom: null, previous: null })
        if (custom) setMarkdownNow(builtinMarkdown)
        applyThemeToDocument(null, theme, glass)
        if (notify) changed('custom')
      },

      setTheme: (theme) => {
        if (get().custom) get().clearCustom(false)
        document.documentElement.dataset.theme = theme
        set({ theme })
        changed('palette', 'custom')
      },

      setGlass: (glass) => {
        const { custom, theme } = get()
        const adapted = custom && { ...custom, spec: { ...custom.spec, glass } }
        applyThemeToDocument(adapted, theme, glass)
        set({ glass, custom: adapted })
        changed('glass')
      },

      setMarkdown: (preset) => {
        setMarkdownNow(preset)
        changed('markdown')
      },

      setHasHydrated: (_hasHydrated) => set({ _hasHydrated }),
    }),
    {
      name: 'velmorine-theme',
      version: 0,
      storage: deviceStorage,
      partialize: ({ _accountId, ...stored }) => stored,
      // zustand also calls this without `stored`, if the stored record is damaged. `_hasHydrated` has to be set then
      // too, because other code waits for it.
      onRehydrateStorage: (initial) => (stored) => restoreAppearance(stored ?? initial),
    },
  ),
)
