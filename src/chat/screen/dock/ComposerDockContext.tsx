import { createContext, useContext, useState, type CSSProperties, type ReactNode } from 'react'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'

interface ComposerDockState {
  /** How much of the window's lower edge the composer covers, in pixels; 0 until it has been measured. */
  cover: number
  setCover: (cover: number) => void
}

const ComposerDockContext = createContext<ComposerDockState | undefined>(undefined)

/** Wraps a page and its composer, so that the page can leave room for the composer at its end. */
export function ComposerDockProvider({ children }: { children: ReactNode }) {
  const [cover, setCover] = useState(0)
  return <ComposerDockContext value={{ cover, setCover }}>{children}</ComposerDockContext>
}

export const useComposerDock = (): ComposerDockState | undefined => useContext(ComposerDockContext)

/**
 * The bottom padding of a page with a composer. `fallback` is a CSS length for the time before the composer is
 * measured.
 */
export function useComposerDockPadding(fallback: string): CSSProperties {
  const cover = useComposerDock()?.cover ?? 0
  return { paddingBottom: cover > 0 ? `calc(${cover}px + var(--composer-dock-gap, 24px))` : fallback }
}

/** Like `useComposerDockPadding`, for pages whose composer is docked on phones only. */
export function usePhoneComposerDockPadding(fallback: string, { includeDesktop = false } = {}): CSSProperties {
  const padding = useComposerDockPadding(fallback)
  const isPhone = useLayoutMode().modeByWidth === 'phone'
  return isPhone || includeDesktop ? padding : {}
}
