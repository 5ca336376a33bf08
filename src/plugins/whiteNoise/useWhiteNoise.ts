import { useShallow } from 'zustand/shallow'
import { playingText } from './sounds/mixes'
import { selectedSounds, useWhiteNoiseStore } from './useWhiteNoiseStore'

/** The state and actions that a small player needs. */
export const useWhiteNoise = () =>
  useWhiteNoiseStore(
    useShallow(({ sessionActive, isPlaying, sounds, togglePlay, stop }) => ({
      sessionActive,
      isPlaying,
      /** For example 细雨 · 雷声. */
      text: playingText(selectedSounds(sounds)),
      togglePlay,
      stop,
    })),
  )
