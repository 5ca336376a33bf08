import { REGIONS, rewriteOutside } from './links/protectRegions'
import { fenceAfter } from './splitMarkdown'
import { replaceWechatEmojiCodes } from './wechatEmoji'

/** A line of marks alone may still become an item, a heading or a rule. */
const ONLY_MARKS = /^\s*(?:[-+*_=~`#>|]+|\d{1,3}[.)]?)\s*$/
const TASK_BOX = /^(\s*(?:[-+*]|\d+[.)])\s+)\[[ xX]?\]?$/

/** Its words and its address may hold a pair of brackets. Double ones may be a card. */
const OPEN_LINK = /\[(?!\[(?:card|ui):)((?:\[[^[\]\n]*\]|[^[\]\n])*)(?:\](?:\((?:[^)\n]|\([^()\n]*\))*|\[[^\]\n]*)?)?$/

/**
 * The end of a text that is still being written, as it will look once its marks are complete. Emphasis is
 * closed by the parser, which knows what is open.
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

/** Closed code and links are hidden from this step, so a backtick that is left has begun some. */
function completeWords(text: string): string {
  const [code = '', mark = '', inside = ''] = /(`+)([^`\n]*)`*$/.exec(text) ?? []
  const before = text.slice(0, text.length - code.length)
  // The code may be the words of a link.
  if (inside.trim()) return before.replace(/\[([^\][\n]*)$/, '$1') + mark + inside + mark
  return closeMarkedSpan(before)
    .replace(/\[\[[^\]\n]*\]?$/, '')
    .replace(/!\[[^\]\n]*(?:\](?:\([^)\n]*)?)?$/, '')
    .replace(OPEN_LINK, '$1')
    .replace(/<?https?(?::?\/?|:\/\/(?:(?!\*\*)[^\s，。、；：！？（）《》【】])*)$/, '')
    .replace(/(?:\*{1,3}|_{1,3}|~{1,2}|={1,2}|!|\\|<\/?(?:u|ht{0,2}|br?\s?\/?)?>?)$/, '')
}

/** A span that the server marked: `%%{…}words%%`. Its attributes are worth nothing until they are whole. */
function closeMarkedSpan(text: string): string {
  const start = text.lastIndexOf('%%')
  if (text.split('%%').length % 2) return text
  const inside = text.slice(start + 2).replace(/%$/, '')
  return /^(?:\{[^}]*\}?)?$/.test(inside) ? text.slice(0, start) : `${text.slice(0, start)}%%${inside}%%`
}

/** The first row of a table is one only when the line below it says so. */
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
