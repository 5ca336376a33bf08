import { REGIONS, rewriteOutside } from './links/protectRegions'
import { fenceAfter } from './splitMarkdown'
import { replaceWechatEmojiCodes } from './wechatEmoji'

/** A line that consists only of marks. It may still become a list item, a heading or a rule. */
const ONLY_MARKS = /^\s*(?:[-+*_=~`#>|]+|\d{1,3}[.)]?)\s*$/
const TASK_BOX = /^(\s*(?:[-+*]|\d+[.)])\s+)\[[ xX]?\]?$/

/**
 * An unfinished link. Its text and its address may each contain a pair of brackets. `[[card:` and `[[ui:` don't match,
 * because they begin a card.
 */
const OPEN_LINK = /\[(?!\[(?:card|ui):)((?:\[[^[\]\n]*\]|[^[\]\n])*)(?:\](?:\((?:[^)\n]|\([^()\n]*\))*|\[[^\]\n]*)?)?$/

/**
 * Completes or removes unfinished markdown at the end of a growing text, so that users don't see a `[` or a `|` before
 * the rest has arrived. Emphasis is closed by the parser, which knows what is open.
 */
export function completeGrowingText(text: string): string {
  const start = text.lastIndexOf('\n') + 1
  const last = text.slice(start)
  const isCode = text.slice(0, start).split('\n').reduce(fenceAfter, '') !== ''
  if (isCode) return /^\s*[`~]+$/.test(last) ? text.slice(0, start) : text
  if (fenceAfter('', last)) return text
  if (ONLY_MARKS.test(last)) return completeTable(text.slice(0, start))
  if (TASK_BOX.test(last)) return text.slice(0, start) + last.replace(TASK_BOX, '$1')
  const { fencedCode, indentedCode, inlineCode, link } = REGIONS
  return completeTable(
    rewriteOutside(replaceWechatEmojiCodes(text), [fencedCode, indentedCode, inlineCode, link], completeWords),
  )
}

/**
 * Completes or removes unfinished inline code, links and marks at the end of the text. The caller has taken complete code
 * spans out of the text, so any backtick in it opens an unfinished one.
 */
function completeWords(text: string): string {
  const [code = '', mark = '', inside = ''] = /(`+)([^`\n]*)`*$/.exec(text) ?? []
  const before = text.slice(0, text.length - code.length)
  // The code may be inside the text of an unfinished link. The opening bracket of this link is then removed.
  if (inside.trim()) return before.replace(/\[([^\][\n]*)$/, '$1') + mark + inside + mark
  return closeMarkedSpan(before)
    .replace(/\[\[[^\]\n]*\]?$/, '')
    .replace(/!\[[^\]\n]*(?:\](?:\([^)\n]*)?)?$/, '')
    .replace(OPEN_LINK, '$1')
    .replace(/<?https?(?::?\/?|:\/\/(?:(?!\*\*)[^\s，。、；：！？（）《》【】])*)$/, '')
    .replace(/(?:\*{1,3}|_{1,3}|~{1,2}|={1,2}|!|\\|<\/?(?:u|ht{0,2}|br?\s?\/?)?>?)$/, '')
}

/** Closes a span that the server has marked: `%%{…}text%%`. It is hidden until its attributes are complete. */
function closeMarkedSpan(text: string): string {
  const start = text.lastIndexOf('%%')
  if (text.split('%%').length % 2) return text
  const inside = text.slice(start + 2).replace(/%$/, '')
  return /^(?:\{[^}]*\}?)?$/.test(inside) ? text.slice(0, start) : `${text.slice(0, start)}%%${inside}%%`
}

/** Adds the separator line below the header of a growing table. Without it, the parser doesn't recognise a table. */
function completeTable(text: string): string {
  const paragraph = text.slice(text.lastIndexOf('\n\n') + 1)
  const lines = paragraph.split('\n')
  const at = lines.findIndex((line) => line.startsWith('|'))
  const below = lines.slice(at + 1)
  if (at < 0 || below.length > 1 || /[^|:\- ]/.test(below[0] ?? '')) return text
  const header = lines[at]!
  const cells = header.replace(/^\||\|\s*$/g, '').split('|').length
  const before = text.slice(0, text.length - lines.slice(at).join('\n').length)
  return `${before}${header}\n|${'---|'.repeat(cells)}`
}
