import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { deviceStorage } from '@/core/storage/deviceStorage'
import { openEntryInStack, popEntryFromStack, pushEntryOnStack, type DetailPaneEntry } from './paneEntry'
import { clampPaneWidth, DEFAULT_PANE_WIDTH } from './paneWidth'

interface DetailPaneState {
  /** The opened entries. The last one is shown. */
  stack: readonly DetailPaneEntry[]
  width: number
  /** The user has changed the width, so it no longer adapts to the window. */
  widthCustomized: boolean
  fullscreen: boolean
  /** True while the detail pane is mounted, so that entries can open in it. */
  paneAvailable: boolean
  /** Increased by each request to reload the entry. */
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
      // Older versions saved a width that included the sidebar, so it is replaced by the default.
      migrate: (stored, version) =>
        version < 2 ? { width: DEFAULT_PANE_WIDTH, widthCustomized: false } : (stored as DetailPaneState),
    },
  ),
)

export const isDetailPaneOpen = ({ stack }: Pick<DetailPaneState, 'stack'>): boolean => stack.length > 0

export const isDetailPaneFullscreen = (state: Pick<DetailPaneState, 'stack' | 'fullscreen'>): boolean =>
  isDetailPaneOpen(state) && state.fullscreen
