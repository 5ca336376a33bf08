interface Run {
  text: string
  /** Runs of one look share it. */
  runProps?: object
}

const CHINESE = '\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}\\u3001-\\u301f\\uff01-\\uff60“”‘’…—'
const OPENING = '（《「『【〈“‘('
const CLOSING = '，。、；：！？）》」』】〉”’…—%,.!?;:)'
const PLACES = new RegExp(
  `(?<=\\S)(?<![${OPENING}])(?:(?<=[${CHINESE}])|(?=[${CHINESE}]))(?=\\S)(?![${CLOSING}])`,
  'gu',
)
/** The renderer takes it for a space, and nothing is drawn for it. */
const SEAM = '\uFEFF'

/** The renderer ends lines at spaces only, which Chinese does not have. This marks where else a line may end. */
export const markLineEnds = (text: string): string => text.replace(PLACES, SEAM)

/** The pieces of a line that belong together, without the marks. */
export function joinPieces<T extends Run>(pieces: readonly T[]): T[] {
  const joined: T[] = []
  for (const piece of pieces) {
    const text = piece.text.replaceAll(SEAM, '')
    const last = joined.at(-1)
    if (last && last.runProps === piece.runProps && last.text.trim() && text.trim()) last.text += text
    else if (text) joined.push({ ...piece, text })
  }
  return joined
}
