import { collapseWhitespace } from './speechText'

/** Maximum length of a chunk: short enough to start quickly, long enough to sound natural. */
const CHUNK_CHARS = 120

const SENTENCES = /[^。！？!?；;…]*[。！？!?；;…]|[^。！？!?；;…]+$/g
const CLAUSES = /[^，,、]*[，,、]|[^，,、]+$/g

/** Splits a text into chunks after sentences. Too long sentences are split after clauses, too long clauses anywhere. */
export function splitSpeechChunks(text: string, maxChars = CHUNK_CHARS): string[] {
  const sentences = collapseWhitespace(text).trim().match(SENTENCES) ?? []
  const pieces = sentences.flatMap((each) => (each.length > maxChars ? splitLongSentence(each, maxChars) : [each]))
  const chunks: string[] = []
  for (const piece of pieces.map((each) => each.trim()).filter(Boolean)) {
    const last = chunks[chunks.length - 1]
    const joined = last && last + (/[a-z\d]$/i.test(last) ? ' ' : '') + piece
    if (joined && joined.length <= maxChars) chunks[chunks.length - 1] = joined
    else chunks.push(piece)
  }
  return chunks
}

function splitLongSentence(sentence: string, maxChars: number): string[] {
  const packs: string[] = []
  let pack = ''
  for (const clause of sentence.match(CLAUSES) ?? []) {
    if (pack.length + clause.length <= maxChars) {
      pack += clause
      continue
    }
    packs.push(pack)
    pack = clause
    if (clause.length <= maxChars) continue
    for (let at = 0; at < clause.length; at += maxChars) packs.push(clause.slice(at, at + maxChars))
    pack = ''
  }
  return [...packs, pack]
}

/**
 * Returns the position in `text` at which each chunk starts. Chunks and text are compared without their spaces, because
 * `splitSpeechChunks` has removed some of them.
 */
export function computeChunkStarts(text: string, chunks: readonly string[]): number[] {
  let position = 0
  return chunks.map((chunk) => {
    while (text[position] === ' ') position += 1
    const start = position
    for (let left = chunk.replaceAll(' ', '').length; left > 0; position += 1) if (text[position] !== ' ') left -= 1
    return start
  })
}

export function findChunkIndexAtOffset(starts: readonly number[], offset: number): number {
  const next = starts.findIndex((start) => start > Math.max(0, offset))
  return next < 0 ? Math.max(0, starts.length - 1) : Math.max(0, next - 1)
}
