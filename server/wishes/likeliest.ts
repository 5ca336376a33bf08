/** Of all that has a name, the one that a sentence speaks of: 太极打过了，有点喘 · 早上去浣花溪打一套太极 */

const SAYS_NOTHING =
  /[的了过完好啦啊呀吧呢嘛哦嗯我你您他她它俺咱都也还就又再才已经刚今明后天早晚上午下每周月号点分要得想去来给把和跟在是不没有这那个唔侬俺额伐嘞嘅咗哋恁回次一二两三四五六七八九十件事情次\s\d\p{P}\p{S}]/gu
/** Letters of Chinese and whole words of other languages that tell something. */
export const piecesOf = (words: string): string[] => [
  ...new Set(
    words
      .toLowerCase()
      .replace(SAYS_NOTHING, ' ')
      .match(/[a-z]{2,}|\p{Script=Han}/gu),
  ),
]

interface Likely<Each> {
  one: Each
  /** How many pieces both have. */
  shared: number
}

/** Others wait while names are looked through, and some have millions of letters. */
const LONGEST = 200

/** Nothing where none has enough in common with one of its clauses; one piece is enough for a question. */
export function likeliest<Each>(
  among: readonly Each[],
  nameOf: (one: Each) => string,
  text: string,
  isQuestion = false,
): Likely<Each> | undefined {
  const clauses = text.split(/[，,。！!；;：:?？\s]+(?![a-z])/i).map(piecesOf)
  let best: (Likely<Each> & { fit: number }) | undefined
  for (const one of among) {
    const pieces = piecesOf(nameOf(one).slice(0, LONGEST))
    for (const clause of clauses) {
      const shared = clause.filter((piece) => pieces.includes(piece)).length
      if (!shared) continue
      // Half of either, and of long names and clauses at least two.
      const part = shared / Math.min(pieces.length, clause.length)
      const fit = part + shared / 10
      if ((isQuestion || (part >= 0.5 && (shared > 1 || part === 1))) && fit > (best?.fit ?? 0))
        best = { one, shared, fit }
    }
  }
  return best
}
