import type { SubtitleCue } from '@/services/AiApi'

/** The subtitle at the given time. At its exact end time, a subtitle is no longer shown. */
export const subtitleTextAt = (seconds: number, cues: readonly SubtitleCue[]): string | undefined =>
  cues[subtitleIndexAt(seconds, cues)]?.text

export const subtitleIndexAt = (seconds: number, cues: readonly SubtitleCue[]): number =>
  cues.findIndex(({ startMs, endMs }) => startMs <= seconds * 1000 && seconds * 1000 < endMs)
