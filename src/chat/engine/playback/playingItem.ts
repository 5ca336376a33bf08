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

/** The audio file in the mini player, which floats above all pages. */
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

/** The open message list registers its playback functions here, for the buttons of the mini player. */
export function setVoicePlaybackControls(next: VoicePlaybackControls | null): void {
  controls = next
}
export const getVoicePlaybackControls = (): VoicePlaybackControls | null => controls
