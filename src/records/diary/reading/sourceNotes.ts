/**
 * When the assistant writes a diary from jottings, it also returns which piece of the text comes from which jottings.
 */

export interface SourceRef {
  /** A piece of the diary's text. */
  anchor?: string
  /** The jottings from which it was made. */
  ids?: string[]
}

/**
 * Removes markdown marks and spaces from a text. Without them, a quote (`anchor`) can be found in the diary even if its
 * format differs.
 */
const normalizeAnchorText = (text: string): string =>
  text
    .replace(/<\/?u\s*>/gi, '')
    .replace(/\*\*|__|==|`|~~/g, '')
    .replace(/[#>*_\s]/g, '')

export function matchSourceNoteIds(paragraph: string, refs: readonly SourceRef[] = []): string[] {
  const text = normalizeAnchorText(paragraph)
  const found = refs.filter(({ anchor = '' }) => {
    const wanted = normalizeAnchorText(anchor)
    return wanted && text.includes(wanted)
  })
  return [...new Set(found.flatMap(({ ids = [] }) => ids))]
}

const HEADING = /^ {0,3}#{1,6}[ \t]+(.+?)(?:[ \t]+#+)?[ \t]*$/gm

/** The assistant sometimes marks whole sentences as headings: they become paragraphs again. */
export const unmarkSentenceHeadings = (markdown: string): string =>
  markdown.replace(HEADING, (line: string, heading: string) => {
    const text = heading.replace(/<\/?u>|\*\*|__|==|~~|`/g, '').trim()
    return Array.from(text).length > 20 || /[，、；。！？,;!?]/.test(text) ? heading.trim() : line
  })
