import { LINK, REGIONS } from './links/protectRegions'
import { replaceLiteralMarks } from './literalMarks'

const OPENING_FENCE = /^\n?.*\n?/
const CLOSING_FENCE = /\n?[ \t>]*(?:`{3,}|~{3,})[ \t]*$/

const LIST_MARK = /^[ \t]*(?:[-*+]|\d+\.)[ \t]+(?:\[[ xX]\][ \t]+)?/gm
const BULLET = /^[ \t]*[-*+][ \t]+(?:\[[ xX]\][ \t]+)?/gm

/** `==text==`, but not `a==b`, where the marks are between Latin letters or digits. */
const HIGHLIGHT =
  /(^|[^A-Za-z\d=]|[A-Za-z\d](?===[^A-Za-z\d]))==(?![\s=>])(?:((?:[^=\n]|=(?!=))*[^A-Za-z\d=\n])==(?!=)|((?:[^=\n]|=(?!=))*[A-Za-z\d])==(?![A-Za-z\d=]))/gm

/** Converts markdown to plain text. With `keepsNumbers`, the items of numbered lists keep their numbers. */
export function markdownToPlainText(markdown: string, { keepsNumbers = false } = {}): string {
  // The steps below must not change code, so it is taken out here and put back at the end.
  const kept: string[] = []
  const keep = (text: string) => `\0${kept.push(text) - 1}\0`
  // The source of a diagram is not meant to be read, so it is left out.
  const keepBlock = (block: string) =>
    `\n\n${/^\s*`+mermaid\b/.test(block) ? '' : keep(block.replace(OPENING_FENCE, '').replace(CLOSING_FENCE, ''))}\n\n`
  const text = markdown.replaceAll('\0', '').replace(/\r\n?/g, '\n')
  const withoutCode = REGIONS.inlineCode(text.replace(REGIONS.fencedCode, keepBlock), (code) =>
    keep(code.replace(/^`+|`+$/g, '')),
  )
  const withoutEscapes = withoutCode.replace(/\\([!-/:-@[-`{-~])/g, (_, mark: string) => keep(mark))
  return (
    replaceLiteralMarks(withoutEscapes, keep)
      .replace(/^#{1,6}\s+/gm, '')
      .replace(/^[ \t]*>\s?/gm, '')
      .replace(keepsNumbers ? BULLET : LIST_MARK, '')
      // Tables: removes the separator line below the header, then joins the cells of each row.
      .replace(/^[ \t]*(?:\|[ \t]*)?(?::?-+:?[ \t]*\|[ \t]*)+(?::?-+:?[ \t]*)?\n/gm, '')
      .replace(/^[ \t]*\|(.+)\|[ \t]*$/gm, (_, cells: string) =>
        cells
          .split('|')
          .map((cell) => cell.trim())
          .join('，'),
      )
      .replace(/^[ \t]*(?:-{3,}|\*{3,}|_{3,})[ \t]*$/gm, '')
      // The text of a link may itself be a picture, of which only the description is kept.
      .replace(LINK, (_, words: string) => words.replace(LINK, '$1'))
      .replace(/<br\s*\/?>/gi, '\n')
      .replace(/<\/?u>|<(https?:[^\s<>]*)>/gi, '$1')
      // Removes the marks in `**重点**`, but not those in `a * b` and `file_name`.
      .replace(/\*\*(?![\s*])([^*]*[^*\s])\*\*/g, '$1')
      .replace(/(^|[^*A-Za-z\d])\*(?![\s*])([^*\n]*[^*\s])\*(?![*A-Za-z])/gm, '$1$2')
      .replace(/(^|[^\p{L}\d_])(__?)(?![\s_])([^_\n]*[^_\s])\2(?![\p{L}\d_])/gmu, '$1$3')
      .replace(/~~([^~]+)~~/g, '$1')
      .replace(HIGHLIGHT, '$1$2$3')
      .replace(/\0(\d+)\0/g, (_, index: string) => kept[Number(index)]!)
      .replace(/\n{3,}/g, '\n\n')
      .trim()
  )
}
