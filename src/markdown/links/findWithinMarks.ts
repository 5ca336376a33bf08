export interface TextMatch {
  start: number
  end: number
  /** The range of what was found, such as a URL, without the markdown marks that close after it. */
  from: number
  to: number
}

/** Whether a character is a Latin letter or a digit. Next to these, markdown marks may be plain text. */
export const isWordCharacter = (character = ''): boolean => /[A-Za-z\d]/.test(character)

/** The separator line below a table's header. Without it, `|` is plain text. */
const TABLE = /^[ \t>]*(?:\|[ \t]*)?:?-+:?[ \t]*\|/m

/** Keeps track of the marks that are open in a line. Each character is read only once, even with many matches. */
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
      yield {
        mark,
        at: found.index,
        opens: !isWordCharacter(before) && /\S/.test(after ?? ''),
        closes: !isWordCharacter(after),
      }
    }
  }

  /**
   * Where a match ends: before a closing mark whose opening mark is before the match, or before the next `|` of a
   * table.
   */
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
 * Finds all matches of a pattern with three groups: the text before, the text that is searched for, and the text after.
 * URLs, paths and passwords may contain markdown characters. But if a mark was opened before the match, the closing
 * mark isn't part of the match: `**官网：https://a.cn**`.
 */
export function findWithinMarks(text: string, pattern: RegExp): TextMatch[] {
  const marks = new OpenMarks(text)
  const finds: TextMatch[] = []
  pattern.lastIndex = 0
  for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
    const [whole, before, found, after] = match as unknown as [string, string, string, string]
    const start = match.index
    const from = start + before.length
    const end = start + whole.length
    const to = marks.endOf(from, end - after.length)
    const isWhole = to === from + found.length
    if (to > from) finds.push({ start, from, to, end: isWhole ? end : to })
    // The match was cut off at a mark, so the next match may begin right there.
    pattern.lastIndex = isWhole ? end : to
  }
  return finds
}

export function replaceMatches(text: string, finds: readonly TextMatch[], write: (find: TextMatch) => string): string {
  let at = 0
  const pieces = finds.map((find) => {
    const piece = text.slice(at, find.start) + write(find)
    at = find.end
    return piece
  })
  return pieces.join('') + text.slice(at)
}
