import { create } from 'zustand'

interface LaunchReadyStore {
  contentReady: boolean
  /** Something worth seeing is drawn: the launch layer may go. */
  setContentReady: () => void
}

export const useLaunchReadyStore = create<LaunchReadyStore>()((set) => ({
  contentReady: false,
  setContentReady: () => set({ contentReady: true }),
}))
