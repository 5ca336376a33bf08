/** Finds `*`, `_` and `~` where people did not mean them as markdown. */

/** Matches one character and the marks after it: `2*3*4`, `138****5678`, `^_^`, `(*^▽^*)`, `好~~~`. */
const AS_WRITTEN =
  /\d\*+(?=\d)|[\^<>=@.。;￣╯╰-]_(?=[\^<>=@.。;￣╯╰-])|[(（]\*(?=[\^>≧￣])|[\^<≦￣]\*(?=[)）])|[^~]~{3,}/g

const WRITTEN_HERE = new RegExp(`^(?:${AS_WRITTEN.source})`)

const BEHIND_OPENING_STAR = /^[^\s\d，。、；][^\n]*$/
const BEFORE_CLOSING_STAR = /^[^\n，。、；]*[^\s，。、；（(“「]$/

/** Whether a star marks an amount, as in `牛奶*2，面包*3个`, and not emphasis: `*重点*3个`, `共*3个重点*内容`. */
function isAmount(text: string, at: number): boolean {
  if (text[at] !== '*' || !/^[^\s*]\*\d/.test(text.slice(at - 1, at + 2))) return false
  const last = text.lastIndexOf('*', at - 1)
  if (last >= 0 && text[last - 1] !== '*' && BEHIND_OPENING_STAR.test(text.slice(last + 1, at))) return false
  const next = text.indexOf('*', at + 1)
  return next < 0 || /[\d*]/.test(text[next + 1] ?? '') || !BEFORE_CLOSING_STAR.test(text.slice(at + 1, next))
}

/** How many characters from `at` on are plain text although they look like markdown. */
export function countLiteralMarks(text: string, at: number): number {
  if (!'*_~'.includes(text[at]!)) return 0
  if (isAmount(text, at)) return 1
  return (WRITTEN_HERE.exec((text[at - 1] ?? ' ') + text.slice(at, at + 30))?.[0].length ?? 1) - 1
}

export const replaceLiteralMarks = (text: string, replace: (marks: string) => string): string =>
  text
    .replace(/\*(?=\d)/g, (star, at: number) => (isAmount(text, at) ? replace(star) : star))
    .replace(AS_WRITTEN, (found) => found[0]! + replace(found.slice(1)))
