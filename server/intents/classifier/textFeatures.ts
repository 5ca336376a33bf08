/** Turns texts into features: the numbers from which the classifiers learn. */

/**
 * The characters of a text as numbers. All digits are treated alike, and so are all punctuation marks except the
 * question mark.
 */
export const characterCodes = (text: string): number[] =>
  Array.from(
    text
      .toLowerCase()
      .replace(/\d/g, '0')
      .replaceAll('?', '？')
      .replace(/[^\p{L}\d？]/gu, '，'),
    (letter) => letter.codePointAt(0)!,
  )

export const [PUNCTUATION = 0] = characterCodes('，')

/** A hash of the given numbers. Different ones hardly ever have the same hash. */
export function hashOf(...seen: readonly (number | undefined)[]): number {
  let sum = 0
  for (const each of seen) {
    sum = Math.imul(sum ^ (each ?? -1), 0x9e3779b1)
    sum ^= sum >>> 15
  }
  return sum >>> 1
}
