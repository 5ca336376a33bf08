import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { deviceStorage } from '@/core/storage/deviceStorage'
import { openEntryInStack, popEntryFromStack, pushEntryOnStack, type DetailPaneEntry } from './paneEntry'
import { clampPaneWidth, DEFAULT_PANE_WIDTH } from './paneWidth'

interface DetailPaneState {
  /** What was opened, the shown entry last. */
  stack: readonly DetailPaneEntry[]
  width: number
  /** The user chose the width: it no longer follows the window. */
  widthCustomized: boolean
  fullscreen: boolean
  /** The desktop shell stands, so there is a pane to open things in. */
  paneAvailable: boolean
  /** Raised by every wish to load anew. */
  reloadNonce: number
  open: (entry: DetailPaneEntry) => void
  push: (entry: DetailPaneEntry) => void
  pop: () => void
  close: () => void
  toggleFullscreen: () => void
  setFullscreen: (value: boolean) => void
  requestReload: () => void
  setWidth: (width: number, viewportWidth: number) => void
  resizeWidth: (width: number, viewportWidth: number) => void
  restoreStack: (stack: readonly DetailPaneEntry[]) => void
  setPaneAvailable: (value: boolean) => void
}

export const useDetailPaneStore = create<DetailPaneState>()(
  persist(
    (set, get) => ({
      stack: [],
      width: DEFAULT_PANE_WIDTH,
      widthCustomized: false,
      fullscreen: false,
      paneAvailable: false,
      reloadNonce: 0,
      open: (entry) => {
        const stack = openEntryInStack(get().stack, entry)
        if (stack !== get().stack) set({ stack })
      },
      push: (entry) => set({ stack: pushEntryOnStack(get().stack, entry) }),
      pop: () => set({ stack: popEntryFromStack(get().stack) }),
      close: () => set({ stack: [], fullscreen: false }),
      toggleFullscreen: () => set({ fullscreen: !get().fullscreen }),
      setFullscreen: (fullscreen) => set({ fullscreen }),
      requestReload: () => set({ reloadNonce: get().reloadNonce + 1 }),
      setWidth: (width, viewportWidth) => set({ width: clampPaneWidth(width, viewportWidth) }),
      resizeWidth: (width, viewportWidth) =>
        set({ width: clampPaneWidth(width, viewportWidth), widthCustomized: true }),
      restoreStack: (stack) => set({ stack }),
      setPaneAvailable: (paneAvailable) => set({ paneAvailable }),
    }),
    {
      name: 'velmorine:detail-pane',
      storage: deviceStorage,
      version: 2,
      partialize: ({ width, widthCustomized }) => ({ width, widthCustomized }),
      // Widths from before counted the sidebar in.
      migrate: (stored, version) =>
        version < 2 ? { width: DEFAULT_PANE_WIDTH, widthCustomized: false } : (stored as DetailPaneState),
    },
  ),
)

export const isDetailPaneOpen = ({ stack }: Pick<DetailPaneState, 'stack'>): boolean => stack.length > 0

export const isDetailPaneFullscreen = (state: Pick<DetailPaneState, 'stack' | 'fullscreen'>): boolean =>
  isDetailPaneOpen(state) && state.fullscreen
