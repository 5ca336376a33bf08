import { formatDurationClock } from '@/core/text/dateTexts'
import { estimateReadAloudTiming } from './readAloudTiming'
import type { ReadAloudState } from './useReadAloudStore'

type Position = Pick<
  ReadAloudState,
  'chunkIndex' | 'chunkCount' | 'chunkTime' | 'chunkDuration' | 'seekFraction' | 'chunkTiming'
>

/** Returns the progress over all chunks: from 0 to 1, and in seconds if they can be estimated. */
export function readAloudProgress(position: Position) {
  const { chunkIndex, chunkTime, chunkDuration, seekFraction, chunkTiming } = position
  const count = Math.max(1, position.chunkCount)
  const { chunkSeconds, chunkOffsets, totalSeconds } = estimateReadAloudTiming(chunkTiming)
  const hasTiming = totalSeconds > 0 && chunkSeconds.length === count
  const inside = chunkDuration > 0 ? Math.min(1, Math.max(0, chunkTime / chunkDuration)) : (seekFraction ?? 0)
  const duration = hasTiming ? totalSeconds : count === 1 ? chunkDuration : 0
  return {
    fraction: Math.min(1, (chunkIndex + inside) / count),
    duration,
    canSeek: chunkDuration > 0 || seekFraction !== null,
    /** Converts a position on the seek bar into seconds. On the bar, all chunks have the same width. */
    elapsedAt: (fraction: number): number => {
      const chunk = Math.min(count - 1, Math.max(0, Math.floor(fraction * count)))
      const rest = fraction * count - chunk
      return hasTiming ? chunkOffsets[chunk]! + rest * chunkSeconds[chunk]! : rest * duration
    },
  }
}

export const formatReadAloudClock = (seconds: number): string =>
  Number.isFinite(seconds) && seconds >= 0 ? formatDurationClock(seconds) : '--:--'
