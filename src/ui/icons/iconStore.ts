import { createContext, useContext } from 'react'
import { create } from 'zustand'
import type { BrandIconKey } from './iconKeys'

export type ThemeIcons = Partial<Record<BrandIconKey, string>>

interface ThemeIconStore {
  /** Object URLs of the applied theme's pictures. The code that made them revokes them. */
  icons: ThemeIcons
  setIcons: (icons: ThemeIcons) => void
  clear: () => void
}

export const useThemeIconStore = create<ThemeIconStore>()((set) => ({
  icons: {},
  setIcons: (icons) => set({ icons }),
  clear: () => set({ icons: {} }),
}))

/** True inside a theme preview, which shows the built-in drawings instead of the active theme's pictures. */
export const ThemeIconPreviewContext = createContext(false)

export const useThemeIconPreview = () => useContext(ThemeIconPreviewContext)
