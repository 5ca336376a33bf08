export interface TextMatch {
  start: number
  end: number
  /**
   * The range of the URL, path or password itself. `start` and `end` may include a label, blanks or quotes around it.
   */
  from: number
  to: number
}

/** Whether a character is a Latin letter or a digit. Marks between these are often plain text, as in `file_name`. */
export const isWordCharacter = (character = ''): boolean => /[A-Za-z\d]/.test(character)

/** The separator line below a table's header. Without it, `|` is plain text. */
const TABLE = /^[ \t>]*(?:\|[ \t]*)?:?-+:?[ \t]*\|/m

/**
 * Finds out which marks, such as `**`, are still open where a match begins. It reads on from the previous match,
 * because reading the text from its beginning for each match would take too long.
 */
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
   * Returns where a match really ends. In `**https://a.cn**` this is before the last `**`, which closes the bold text.
   * In a table it is before the next `|`.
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
 * Finds URLs, paths or passwords in markdown. They may contain characters such as `*`. But in `**官网：https://a.cn**`,
 * the last `**` closes the bold text and isn't part of the URL. The pattern needs three groups: the text before, the
 * text that is searched for, and the text after.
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
    // If the match was cut short at a mark, the text from this mark on may contain the next match.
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
