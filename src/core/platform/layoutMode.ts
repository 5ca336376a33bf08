/** The layout for the available width. The two widest modes can show the sidebar together with a detail pane. */
export type LayoutMode = 'phone' | 'tablet' | 'desktop' | 'wide'

/** The minimum inner width of the window for each mode, in CSS pixels. */
export const LAYOUT_BREAKPOINTS = { tablet: 768, desktop: 1200, wide: 1600 } as const

export const PHONE_MAX_WIDTH = LAYOUT_BREAKPOINTS.tablet - 1
export const PHONE_MEDIA_QUERY = `(max-width: ${PHONE_MAX_WIDTH}px)`

export function layoutModeByWidth(width: number): LayoutMode {
  if (width >= LAYOUT_BREAKPOINTS.wide) return 'wide'
  if (width >= LAYOUT_BREAKPOINTS.desktop) return 'desktop'
  return width >= LAYOUT_BREAKPOINTS.tablet ? 'tablet' : 'phone'
}

export interface LayoutDevice {
  width: number
  isNativeApp: boolean
  isMobileWeb: boolean
  hasFinePointer: boolean
}

/**
 * The phone app, and browsers on phones and tablets, get the tablet layout at most, however wide the window is. A mouse
 * or trackpad removes this limit in browsers.
 */
export function resolveLayoutMode({ width, isNativeApp, isMobileWeb, hasFinePointer }: LayoutDevice): LayoutMode {
  const byWidth = layoutModeByWidth(width)
  const isForFingers = isNativeApp || (isMobileWeb && !hasFinePointer)
  return isForFingers && byWidth !== 'phone' ? 'tablet' : byWidth
}

export const isPcLayoutMode = (mode: LayoutMode): boolean => mode === 'desktop' || mode === 'wide'

export const shouldUsePcShell = (enabled: boolean, mode: LayoutMode): boolean => enabled && isPcLayoutMode(mode)
