import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { deviceStorage, followOtherTabs } from '@/core/storage/deviceStorage'

/**
 * The text sizes to choose from. The choice is saved on the device, where the script that runs before the first paint
 * reads it, too.
 */
export const FONT_SCALE_OPTIONS = [
  { id: 'small', label: '小', scale: 0.875, description: '比标准略紧凑，适合信息密集的列表浏览。' },
  { id: 'standard', label: '标准', scale: 1, description: '默认字号，排版与留白按设计基准呈现。' },
  { id: 'large', label: '大', scale: 1.125, description: '正文更舒展，适合长时间阅读日记与长文。' },
  { id: 'xlarge', label: '特大', scale: 1.25, description: '全站文字明显放大，优先保证看清。' },
] as const

export type FontScaleId = (typeof FONT_SCALE_OPTIONS)[number]['id']

export const fontScaleOption = (id: unknown) =>
  FONT_SCALE_OPTIONS.find((option) => option.id === id) ?? FONT_SCALE_OPTIONS[1]

export function applyFontScale(id: FontScaleId): void {
  const root = document.documentElement
  root.dataset.fontScale = id
  root.style.setProperty('--font-scale', String(fontScaleOption(id).scale))
}

interface FontScaleState {
  fontScale: FontScaleId
  setFontScale: (level: string) => void
}

export const useFontScaleStore = create<FontScaleState>()(
  persist(
    (set) => ({
      fontScale: 'standard',
      setFontScale: (level) => {
        const { id } = fontScaleOption(level)
        applyFontScale(id)
        set({ fontScale: id })
      },
    }),
    {
      name: 'velmorine:font-scale',
      storage: deviceStorage,
      partialize: ({ fontScale }) => ({ fontScale }),
      onRehydrateStorage: () => (state) => state?.setFontScale(state.fontScale),
    },
  ),
)
followOtherTabs(useFontScaleStore)
