import { hasSelection, useWhiteNoiseStore } from './useWhiteNoiseStore'

/** Begins with a timer or an exercise, if the user wants it to. */
export function accompany(): void {
  const { enabled, sounds, isPlaying, play } = useWhiteNoiseStore.getState()
  if (enabled && !isPlaying && hasSelection(sounds)) play()
}
