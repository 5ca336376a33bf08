import { useEffect, useState } from 'react'
import type { AudioTrack } from '@/media/audio/useAudioPlayerStore'
import { subtitleTextAt } from '@/media/video/subtitleTextAt'
import { AiApi, type SubtitleCue } from '@/services/AiApi'

/** What is said in a track at a moment. Private ones have no captions. */
export function useTrackCaption(track: AudioTrack | null, seconds: number): string | undefined {
  const [heard, setHeard] = useState<{ id: string; cues: readonly SubtitleCue[] }>()
  const id = track && !track.resolveUrl ? track.id : undefined
  useEffect(() => {
    if (!id) return
    let isWanted = true
    AiApi.getAudioSubtitle(id).then(
      (record) => isWanted && setHeard({ id, cues: record?.segments ?? [] }),
      // Music has no words.
      () => undefined,
    )
    return () => {
      isWanted = false
    }
  }, [id])
  return heard && heard.id === id ? subtitleTextAt(seconds, heard.cues) : undefined
}
