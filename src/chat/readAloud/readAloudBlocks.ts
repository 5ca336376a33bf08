import { collapseWhitespace } from './speechText'
import type { ReadAloudState } from './useReadAloudStore'

/** One paragraph of a text that is read. */
export interface ReadAloudBlock {
  key: string
  text: string
  /** Where it begins in the collapsed text, by which the player counts. */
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

/** The paragraph that holds a place in the text; -1 before the first. */
export function findReadAloudBlockIndex(blocks: readonly ReadAloudBlock[], offset: number): number {
  const next = blocks.findIndex(({ start }) => start > offset)
  return next < 0 ? blocks.length - 1 : next - 1
}

/**
 * The letter that is being heard. Short paragraphs share a chunk, and nothing says when the voice passes from one
 * to the next: the time that has gone by tells how many letters have.
 */
export function spokenOffset(reading: ReadAloudState): number {
  const { chunkIndex, chunkStarts, chunkTiming, chunkTime, chunkDuration, seekFraction } = reading
  const letters = chunkTiming.chars[chunkIndex] ?? 0
  const heard = chunkDuration ? chunkTime / chunkDuration : (seekFraction ?? 0)
  return (chunkStarts[chunkIndex] ?? 0) + Math.min(Math.max(0, letters - 1), Math.floor(heard * letters))
}
