export interface Find {
  start: number
  end: number
  /** What was looked for, without the marks that close after it. */
  from: number
  to: number
}

/** Marks are read differently between Latin letters. */
export const isWord = (character = ''): boolean => /[A-Za-z\d]/.test(character)

/** The line below a table's head. Without it bars are letters. */
const TABLE = /^[ \t>]*(?:\|[ \t]*)?:?-+:?[ \t]*\|/m

/** Follows what stands open in the line. Each character is read once, however many finds a long line has. */
class OpenMarks {
  private readonly open = new Set<string>()
  private readTo = 0
  private isTable?: boolean

  constructor(private readonly text: string) {}

  private *marksBetween(from: number, to: number) {
    const marks = /\*+|_+|~~+|==+|[|\n]/g
    marks.lastIndex = from
    for (let found = marks.exec(this.text); found && found.index < to; found = marks.exec(this.text)) {
      const [mark] = found
      const before = this.text[found.index - 1]
      const after = this.text[found.index + mark.length]
      yield { mark, at: found.index, opens: !isWord(before) && /\S/.test(after ?? ''), closes: !isWord(after) }
    }
  }

  /** Where a find ends: before what closes an open mark, or a table's next bar. */
  endOf(from: number, to: number): number {
    if (!/[*_|]|~~|==/.test(this.text.slice(from, to))) return to
    for (const { mark, opens } of this.marksBetween(this.readTo, from)) {
      if (mark === '\n') this.open.clear()
      else if (mark === '|') {
        if ((this.isTable ??= TABLE.test(this.text))) this.open.add(mark)
      } else if (!this.open.delete(mark) && opens) this.open.add(mark)
    }
    this.readTo = to
    for (const { mark, at, closes } of this.marksBetween(from, to))
      if (this.open.has(mark) && (closes || mark === '|')) return (this.readTo = at)
    return to
  }
}

/**
 * All finds of a pattern with three groups: what stands before, what is looked for, what stands after. Addresses, paths
 * and passwords may hold the characters that markdown is marked with, but what closes a mark that was open before them
 * is no part of them: `**官网：https://a.cn**`.
 */
export function findWithinMarks(text: string, pattern: RegExp): Find[] {
  const marks = new OpenMarks(text)
  const finds: Find[] = []
  pattern.lastIndex = 0
  for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
    const [whole, before, found, after] = match as unknown as [string, string, string, string]
    const start = match.index
    const from = start + before.length
    const end = start + whole.length
    const to = marks.endOf(from, end - after.length)
    const isWhole = to === from + found.length
    if (to > from) finds.push({ start, from, to, end: isWhole ? end : to })
    // What was taken in with the marks may hold the next find.
    pattern.lastIndex = isWhole ? end : to
  }
  return finds
}

/** Writes something else in the place of finds. */
export function replaceFinds(text: string, finds: readonly Find[], write: (find: Find) => string): string {
  let at = 0
  const pieces = finds.map((find) => {
    const piece = text.slice(at, find.start) + write(find)
    at = find.end
    return piece
  })
  return pieces.join('') + text.slice(at)
}
