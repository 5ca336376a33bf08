import { useEffect, useState } from 'react'
import type { AudioTrack } from '@/media/audio/useAudioPlayerStore'
import { subtitleTextAt } from '@/media/video/subtitleTextAt'
import { AiApi, type SubtitleCue } from '@/services/AiApi'

/** The subtitle text at the given second. Private tracks have no subtitles. */
export function useTrackCaption(track: AudioTrack | null, seconds: number): string | undefined {
  const [heard, setHeard] = useState<{ id: string; cues: readonly SubtitleCue[] }>()
  const id = track && !track.resolveUrl ? track.id : undefined
  useEffect(() => {
    if (!id) return
    let isWanted = true
    AiApi.getAudioSubtitle(id).then(
      (record) => isWanted && setHeard({ id, cues: record?.segments ?? [] }),
      // The user isn't told about a failure, because most tracks have no subtitles anyway.
      () => undefined,
    )
    return () => {
      isWanted = false
    }
  }, [id])
  return heard && heard.id === id ? subtitleTextAt(seconds, heard.cues) : undefined
}
