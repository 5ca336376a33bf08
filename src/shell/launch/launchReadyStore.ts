import { create } from 'zustand'

interface LaunchReadyStore {
  contentReady: boolean
  /** Called when the first page shows its content, so that the launch screen can be removed. */
  setContentReady: () => void
}

export const useLaunchReadyStore = create<LaunchReadyStore>()((set) => ({
  contentReady: false,
  setContentReady: () => set({ contentReady: true }),
}))
