import { useShallow } from 'zustand/shallow'
import { playingText } from './sounds/mixes'
import { selectedSounds, useWhiteNoiseStore } from './useWhiteNoiseStore'

/** What a small player shows and does. */
export const useWhiteNoise = () =>
  useWhiteNoiseStore(
    useShallow(({ sessionActive, isPlaying, sounds, togglePlay, stop }) => ({
      sessionActive,
      isPlaying,
      /** 细雨 · 雷声 */
      text: playingText(selectedSounds(sounds)),
      togglePlay,
      stop,
    })),
  )
