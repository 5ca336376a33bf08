import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { usePluginStore } from '../core/usePluginStore'
import { hasSelection, useWhiteNoiseStore } from './useWhiteNoiseStore'

/** Begins with a timer or an exercise, if the user wants it to. Music that was chosen for it is not replaced. */
export function accompany(): void {
  const { enabled, sounds, isPlaying, play } = useWhiteNoiseStore.getState()
  if (!usePluginStore.getState().isVisible('white-noise')) return
  if (enabled && !isPlaying && !useAudioPlayerStore.getState().isPlaying && hasSelection(sounds)) play()
}
