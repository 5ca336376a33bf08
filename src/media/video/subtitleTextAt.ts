import type { SubtitleCue } from '@/services/AiApi'

/** The subtitle at a moment. At its very end a sentence is over. */
export const subtitleTextAt = (seconds: number, cues: readonly SubtitleCue[]): string | undefined =>
  cues[subtitleIndexAt(seconds, cues)]?.text

export const subtitleIndexAt = (seconds: number, cues: readonly SubtitleCue[]): number =>
  cues.findIndex(({ startMs, endMs }) => startMs <= seconds * 1000 && seconds * 1000 < endMs)
