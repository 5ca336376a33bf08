type Span = readonly [start: number, end: number]

/** Chinese has no spaces: what stands between two marks is taken as one. */
const WORD = /\p{Script=Han}+|(?:(?!\p{Script=Han})[\p{L}\p{M}\p{N}_])+/gu
/** Closing quotes and brackets belong to the sentence that they end; the point in 3.5 ends none. */
const SENTENCE = /(?:[^。．.!?！？…；;\n]|\.(?=[\p{L}\p{N}]))*(?:[。．.!?！？…；;\n]+[”’"'」』)）\]】》]*|$)/gu

const spansOf = (text: string, pattern: RegExp): Span[] =>
  [...text.matchAll(pattern)].filter(([match]) => match).map((match) => [match.index, match.index + match[0].length])

/** The word at a place in a text, or the nearer of its neighbours. */
export function wordAt(text: string, offset: number): Span | undefined {
  const words = spansOf(text, WORD)
  const next = words.findIndex(([, end]) => end >= offset)
  const [before, word] = [words[next < 0 ? words.length - 1 : next - 1], words[next]]
  if (!word) return before
  return before && word[0] > offset && offset - before[1] <= word[0] - offset ? before : word
}

export function sentenceAt(text: string, offset: number): Span | undefined {
  const sentences = spansOf(text, SENTENCE)
  const [start, end] = sentences.find(([, last]) => last >= offset) ?? sentences[sentences.length - 1] ?? [0, 0]
  const sentence = text.slice(start, end)
  const words = sentence.trim()
  const from = start + sentence.indexOf(words)
  return words ? [from, from + words.length] : undefined
}
