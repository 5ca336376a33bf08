import { create } from 'zustand'

interface SidebarStore {
  isOpen: boolean
  open(): void
  close(): void
  toggle(): void
}

/** The drawer that comes in from the side on narrow windows. */
export const useSidebarStore = create<SidebarStore>()((set) => ({
  isOpen: false,
  open: () => set({ isOpen: true }),
  close: () => set({ isOpen: false }),
  toggle: () => set(({ isOpen }) => ({ isOpen: !isOpen })),
}))
