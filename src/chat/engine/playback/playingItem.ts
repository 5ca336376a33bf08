import { create } from 'zustand'

export interface PlayingItem {
  messageId: string
  url: string
  title?: string
  artist?: string
  /** Seconds. */
  duration?: number
}

interface PlayingItemStore {
  item: PlayingItem | null
  isPlaying: boolean
  register: (item: PlayingItem, isPlaying: boolean) => void
  setPlaying: (isPlaying: boolean) => void
  clear: () => void
}

/** What the small player above the pages shows. */
export const usePlayingItemStore = create<PlayingItemStore>()((set) => ({
  item: null,
  isPlaying: false,
  register: (item, isPlaying) => set({ item, isPlaying }),
  setPlaying: (isPlaying) => set({ isPlaying }),
  clear: () => set({ item: null, isPlaying: false }),
}))

export interface VoicePlaybackControls {
  toggle(item: PlayingItem): void
  stop(item: PlayingItem): void
}

let controls: VoicePlaybackControls | null = null

/** The list whose messages play also answers the small player. */
export function setVoicePlaybackControls(next: VoicePlaybackControls | null): void {
  controls = next
}
export const getVoicePlaybackControls = (): VoicePlaybackControls | null => controls
