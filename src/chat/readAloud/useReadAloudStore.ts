import { create } from 'zustand'
import { EMPTY_READ_ALOUD_TIMING, type ReadAloudTiming } from './readAloudTiming'

type ReadAloudStatus = 'idle' | 'loading' | 'playing' | 'paused'

export interface ReadAloudState {
  status: ReadAloudStatus
  /** Null if nothing is being read. */
  messageId: string | null
  /** The page on which the reading was started. */
  sourceUrl: string
  /** The beginning of the text, with passwords masked, because it is also shown on the lock screen. */
  preview: string
  fullText: string
  chunkIndex: number
  chunkCount: number
  /** Start positions of the chunks in the text after `collapseWhitespace`. */
  chunkStarts: readonly number[]
  /** Playback position in the current chunk, in seconds. */
  chunkTime: number
  /** Duration of the current chunk in seconds; 0 until it is known. */
  chunkDuration: number
  /** Position in the current chunk, from 0 to 1. The progress bar uses it until `chunkDuration` is known. */
  seekFraction: number | null
  chunkTiming: ReadAloudTiming
}

export const NOTHING_READ: ReadAloudState = {
  status: 'idle',
  messageId: null,
  sourceUrl: '',
  preview: '',
  fullText: '',
  chunkIndex: 0,
  chunkCount: 0,
  chunkStarts: [],
  chunkTime: 0,
  chunkDuration: 0,
  seekFraction: null,
  chunkTiming: EMPTY_READ_ALOUD_TIMING,
}

/** The state of reading aloud in the whole app. Only `readAloud` changes it. */
export const useReadAloudStore = create<ReadAloudState>()(() => NOTHING_READ)
