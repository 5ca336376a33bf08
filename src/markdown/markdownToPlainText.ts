import { replaceAsWritten } from './asWritten'
import { LINK, REGIONS } from './links/protectRegions'

const OPENING_FENCE = /^\n?.*\n?/
const CLOSING_FENCE = /\n?[ \t>]*(?:`{3,}|~{3,})[ \t]*$/

const LIST_MARK = /^[ \t]*(?:[-*+]|\d+\.)[ \t]+(?:\[[ xX]\][ \t]+)?/gm
const BULLET = /^[ \t]*[-*+][ \t]+(?:\[[ xX]\][ \t]+)?/gm

/**
 * The words of a markdown text without its marks, for quotes, previews and excerpts. `keepsNumbers` where the whole
 * text is told: the numbers of a list are words then.
 */
export function markdownToPlainText(markdown: string, { keepsNumbers = false } = {}): string {
  // In code a mark means itself, so it waits aside.
  const kept: string[] = []
  const keep = (text: string) => `\0${kept.push(text) - 1}\0`
  // The source of a picture is no text to read.
  const keepBlock = (block: string) =>
    `\n\n${/^\s*`+mermaid\b/.test(block) ? '' : keep(block.replace(OPENING_FENCE, '').replace(CLOSING_FENCE, ''))}\n\n`
  const text = markdown.replaceAll('\0', '').replace(/\r\n?/g, '\n')
  const withoutCode = REGIONS.inlineCode(text.replace(REGIONS.fencedCode, keepBlock), (code) =>
    keep(code.replace(/^`+|`+$/g, '')),
  )
  const withoutEscapes = withoutCode.replace(/\\([!-/:-@[-`{-~])/g, (_, mark: string) => keep(mark))
  return (
    replaceAsWritten(withoutEscapes, keep)
      .replace(/^#{1,6}\s+/gm, '')
      .replace(/^[ \t]*>\s?/gm, '')
      .replace(keepsNumbers ? BULLET : LIST_MARK, '')
      // Tables: the line below the head, then what stands between the cells.
      .replace(/^[ \t]*(?:\|[ \t]*)?(?::?-+:?[ \t]*\|[ \t]*)+(?::?-+:?[ \t]*)?\n/gm, '')
      .replace(/^[ \t]*\|(.+)\|[ \t]*$/gm, (_, cells: string) =>
        cells
          .split('|')
          .map((cell) => cell.trim())
          .join('，'),
      )
      .replace(/^[ \t]*(?:-{3,}|\*{3,}|_{3,})[ \t]*$/gm, '')
      // A picture may be the words of a link.
      .replace(LINK, (_, words: string) => words.replace(LINK, '$1'))
      .replace(/<br\s*\/?>/gi, '\n')
      .replace(/<\/?u>|<(https?:[^\s<>]*)>/gi, '$1')
      // Marks hug their words. Between Latin letters they belong to a name or a sum.
      .replace(/\*\*(?![\s*])([^*]*[^*\s])\*\*/g, '$1')
      .replace(/(^|[^*A-Za-z\d])\*(?![\s*])([^*\n]*[^*\s])\*(?![*A-Za-z])/gm, '$1$2')
      .replace(/(^|[^\p{L}\d_])(__?)(?![\s_])([^_\n]*[^_\s])\2(?![\p{L}\d_])/gmu, '$1$3')
      .replace(/~~([^~]+)~~/g, '$1')
      .replace(/(^|[^A-Za-z\d=])==(?![\s=>])((?:[^=\n]|=(?!=))+)==(?![A-Za-z\d=])/gm, '$1$2')
      .replace(/\0(\d+)\0/g, (_, index: string) => kept[Number(index)]!)
      .replace(/\n{3,}/g, '\n\n')
      .trim()
  )
}
