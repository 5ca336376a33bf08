import { create } from 'zustand'

interface BackgroundWork {
  /** Number of running cloud tasks. `title` is the title of the first one. */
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
