import { create } from 'zustand'
import { EMPTY_READ_ALOUD_TIMING, type ReadAloudTiming } from './readAloudTiming'

type ReadAloudStatus = 'idle' | 'loading' | 'playing' | 'paused'

export interface ReadAloudState {
  status: ReadAloudStatus
  /** Null while nothing is read. */
  messageId: string | null
  /** The page on which the reading began. */
  sourceUrl: string
  /** The beginning of the text, fit to be seen by anyone. */
  preview: string
  fullText: string
  chunkIndex: number
  chunkCount: number
  /** Where the chunks begin in the collapsed text. */
  chunkStarts: readonly number[]
  /** Seconds within the chunk. */
  chunkTime: number
  /** 0 until known. */
  chunkDuration: number
  /** Where in the chunk the voice will begin, from 0 to 1, until its length is known. */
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

/** The one reading of the app. `readAloud` leads it; this only tells how far it is. */
export const useReadAloudStore = create<ReadAloudState>()(() => NOTHING_READ)
