type Span = readonly [start: number, end: number]

/** Chinese has no spaces between words, so all characters between two punctuation marks count as one word. */
const WORD = /\p{Script=Han}+|(?:(?!\p{Script=Han})[\p{L}\p{M}\p{N}_])+/gu
/** A sentence includes the closing quotes and brackets after it. The point in 3.5 does not end a sentence. */
const SENTENCE = /(?:[^。．.!?！？…；;\n]|\.(?=[\p{L}\p{N}]))*(?:[。．.!?！？…；;\n]+[”’"'」』)）\]】》]*|$)/gu

const spansOf = (text: string, pattern: RegExp): Span[] =>
  [...text.matchAll(pattern)].filter(([match]) => match).map((match) => [match.index, match.index + match[0].length])

/** The word at an offset in the text, or else the nearest one. */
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
