/** The text formats, each with the marks that are written before and after the words. */
export const TEXT_MARKS = {
  underline: { node: 'Underline', open: '<u>', close: '</u>' },
  strike: { node: 'Strikethrough', open: '~~', close: '~~' },
  highlight: { node: 'Highlight', open: '==', close: '==' },
  bold: { node: 'StrongEmphasis', open: '**', close: '**' },
  italic: { node: 'Emphasis', open: '*', close: '*' },
} as const

export type TextMark = keyof typeof TEXT_MARKS

export const ALL_MARKS = Object.keys(TEXT_MARKS) as TextMark[]

/** A character of the text, with its formats. Marks such as `**` are not among the letters. */
export interface Letter {
  text: string
  formats: readonly TextMark[]
  /** Set for the `-` of a list item and the like, which can't have formats. */
  isLineMark?: boolean
}

/** False for spaces, line breaks and list marks: a format can't begin or end there. */
export const isWord = ({ text, isLineMark }: Letter): boolean => !isLineMark && !/^\s+$/.test(text)

/**
 * Returns the marks before each letter, and after the last one. Marks have to touch words and can't span lines:
 * otherwise they would be shown as text.
 */
export function marksBetween(letters: readonly Letter[]): string[] {
  const marks = Array.from({ length: letters.length + 1 }, () => '')
  const endOfRun = (mark: TextMark, start: number, limit: number): number => {
    let end = start
    for (let at = start; at < limit && letters[at]!.formats.includes(mark) && letters[at]!.text !== '\n'; at++)
      if (isWord(letters[at]!)) end = at + 1
    return end
  }
  const addMarks = (from: number, to: number, formats: readonly TextMark[]): void => {
    for (let at = from; at < to; at++) {
      if (!isWord(letters[at]!)) continue
      const runs = formats.map((mark) => ({ mark, end: endOfRun(mark, at, to) }))
      // The longest run encloses the others, because marks can't cross each other.
      const longest = runs.sort((a, b) => b.end - a.end)[0]
      if (!longest || longest.end === at) continue
      const { mark, end } = longest
      marks[at] += TEXT_MARKS[mark].open
      const others = formats.filter((format) => format !== mark)
      addMarks(at, end, others)
      marks[end] += TEXT_MARKS[mark].close
      at = end - 1
    }
  }
  addMarks(0, letters.length, ALL_MARKS)
  return marks
}

export function writeMarkdown(letters: readonly Letter[]): string {
  const marks = marksBetween(letters)
  return letters.map(({ text }, at) => marks[at]! + text).join('') + marks[letters.length]!
}
