import { collapseWhitespace } from './speechText'
import type { ReadAloudState } from './useReadAloudStore'

/** One paragraph of a text that is read aloud. */
export interface ReadAloudBlock {
  key: string
  text: string
  /** Start position in the text after `collapseWhitespace`, which is what `readAloud` uses as offset. */
  start: number
}

export function splitReadAloudBlocks(text: string): ReadAloudBlock[] {
  const collapsed = collapseWhitespace(text)
  let end = 0
  return text
    .split(/\r\n?|\n/)
    .map((line) => line.trim())
    .filter(Boolean)
    .map((line, index) => {
      const words = collapseWhitespace(line)
      const start = collapsed.indexOf(words, end)
      end = start + words.length
      return { key: String(index), text: line, start }
    })
}

/** Returns the index of the paragraph that contains `offset`, or -1 if it is before the first one. */
export function findReadAloudBlockIndex(blocks: readonly ReadAloudBlock[], offset: number): number {
  const next = blocks.findIndex(({ start }) => start > offset)
  return next < 0 ? blocks.length - 1 : next - 1
}

/**
 * Estimates the position in the text that is being spoken, from the elapsed time of the chunk. Needed because short
 * paragraphs share a chunk, and the audio has no marks between them.
 */
export function spokenOffset(reading: ReadAloudState): number {
  const { chunkIndex, chunkStarts, chunkTiming, chunkTime, chunkDuration, seekFraction } = reading
  const letters = chunkTiming.chars[chunkIndex] ?? 0
  const heard = chunkDuration ? chunkTime / chunkDuration : (seekFraction ?? 0)
  return (chunkStarts[chunkIndex] ?? 0) + Math.min(Math.max(0, letters - 1), Math.floor(heard * letters))
}
