import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { usePluginStore } from '../core/usePluginStore'
import { hasSelection, useWhiteNoiseStore } from './useWhiteNoiseStore'

/** Starts the white noise with a timer or an exercise, if the user has enabled that and no music is playing. */
export function startWhiteNoiseIfEnabled(): void {
  const { enabled, sounds, isPlaying, play } = useWhiteNoiseStore.getState()
  if (!usePluginStore.getState().isVisible('white-noise')) return
  if (enabled && !isPlaying && !useAudioPlayerStore.getState().isPlaying && hasSelection(sounds)) play()
}
