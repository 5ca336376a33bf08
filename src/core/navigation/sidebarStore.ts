import { create } from 'zustand'

interface SidebarStore {
  isOpen: boolean
  open(): void
  close(): void
  toggle(): void
}

/** Whether the sidebar drawer of narrow windows is open. */
export const useSidebarStore = create<SidebarStore>()((set) => ({
  isOpen: false,
  open: () => set({ isOpen: true }),
  close: () => set({ isOpen: false }),
  toggle: () => set(({ isOpen }) => ({ isOpen: !isOpen })),
}))
