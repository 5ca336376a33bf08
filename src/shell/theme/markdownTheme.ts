import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { deviceStorage } from '@/core/storage/deviceStorage'
import { MARKDOWN_THEME_IDS, type MarkdownThemeId } from './themeFormat'

/** Typography presets for long texts: headings, quotes, lists. Their rules are in markdown.css. */
export const MARKDOWN_THEMES: readonly { id: MarkdownThemeId; name: string; description: string; tag: string }[] = [
  { id: 'default', name: '默认', description: '跟随每个页面原有排版，聊天紧凑、长文舒适', tag: '推荐' },
  { id: 'briefing', name: '早报', description: '封面大标题 + 分节色条 + 条目化列表，适合资讯简报', tag: '长文' },
  { id: 'classic', name: '经典', description: '标题分隔线 + 两端对齐 + 灰底引用，适合日记与阅读', tag: '阅读' },
  { id: 'magazine', name: '杂志', description: '大字标题 + 主题色强调 + 卡片引用，适合精选与专栏', tag: '设计感' },
  { id: 'digest', name: '书摘', description: '首行缩进 + 主题色高亮 + 摘录色块，公众号式长文阅读', tag: '精选' },
]

const knownPreset = (id: unknown): MarkdownThemeId =>
  MARKDOWN_THEME_IDS.includes(id as MarkdownThemeId) ? (id as MarkdownThemeId) : 'default'

export function applyMarkdownTheme(id: MarkdownThemeId): void {
  if (typeof document === 'undefined') return
  const root = document.documentElement
  root.classList.remove(...MARKDOWN_THEME_IDS.map((preset) => `md-theme-${preset}`))
  root.classList.add(`md-theme-${id}`)
  root.dataset.mdTheme = id
}

interface MarkdownThemeState {
  mdTheme: MarkdownThemeId
  _hasHydrated: boolean
  setMdTheme: (id: string) => void
  setHasHydrated: (value: boolean) => void
}

export const useMarkdownThemeStore = create<MarkdownThemeState>()(
  persist(
    (set) => ({
      mdTheme: 'default',
      _hasHydrated: false,
      setMdTheme: (id) => {
        const mdTheme = knownPreset(id)
        applyMarkdownTheme(mdTheme)
        set({ mdTheme })
      },
      setHasHydrated: (_hasHydrated) => set({ _hasHydrated }),
    }),
    {
      name: 'velmorine-md-theme',
      version: 0,
      storage: deviceStorage,
      // zustand also calls this without `stored`, if the stored record is damaged. `_hasHydrated` has to be set then
      // too, because other code waits for it.
      onRehydrateStorage: (initial) => (stored) => {
        const state = stored ?? initial
        state.setMdTheme(state.mdTheme)
        // If the stored record is damaged, zustand replaces the store's content by `state` after this function, and the
        // effect of `setHasHydrated` is lost. So the flag is also set on `state` itself.
        state._hasHydrated = true
        state.setHasHydrated(true)
      },
    },
  ),
)
