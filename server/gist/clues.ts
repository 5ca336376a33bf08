/** What is seen of a sentence, as numbers. */

/** All digits are alike, and all marks but that of a question. */
export const lettersOf = (text: string): number[] =>
  Array.from(
    text
      .toLowerCase()
      .replace(/\d/g, '0')
      .replaceAll('?', '？')
      .replace(/[^\p{L}\d？]/gu, '，'),
    (letter) => letter.codePointAt(0)!,
  )

export const [MARK = 0] = lettersOf('，')

/** The same number for the same letters in the same place; others hardly ever share it. */
export function clue(...seen: readonly (number | undefined)[]): number {
  let sum = 0
  for (const each of seen) {
    sum = Math.imul(sum ^ (each ?? -1), 0x9e3779b1)
    sum ^= sum >>> 15
  }
  return sum >>> 1
}
