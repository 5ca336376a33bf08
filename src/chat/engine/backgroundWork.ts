import { create } from 'zustand'

interface BackgroundWork {
  /** Cloud tasks under way, and the title of the first. */
  count: number
  title: string | null
  setWork(work: { count: number; title?: string | null }): void
}

export const useBackgroundWorkStore = create<BackgroundWork>()((set, get) => ({
  count: 0,
  title: null,
  setWork: ({ count, title = null }) => {
    if (count !== get().count || title !== get().title) set({ count, title })
  },
}))

export const useHasBackgroundWork = (): boolean => useBackgroundWorkStore(({ count }) => count > 0)
