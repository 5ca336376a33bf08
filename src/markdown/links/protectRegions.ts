import { findWithinMarks, replaceFinds } from './findWithinMarks'

type Hide = (found: string) => string
type Region = RegExp | ((text: string, hide: Hide) => string)

const ADDRESS = /()(https?:\/\/[^\s<>"'`\0，。、；：！？（）《》【】“”‘’「」『』]+)()/g

/** Words and address may both hold a pair of brackets: `[[1]](https://a.cn/b_(c))`. */
export const LINK = /!?\[((?:\\.|\[(?:\\.|[^[\]\\\n])*\]|[^[\]\\]){0,5000})\]\((?:[^()\n]|\([^()\n]*\))*\)/g
const ESCAPE_OR_LINK = new RegExp(`\\\\.|${LINK.source}`, 'g')

/**
 * Regions of markdown that rewriting steps must leave as they are. Each pattern ends at the next beginning of its like:
 * a text of nothing but beginnings would else be read to its end at every one of them, for minutes.
 */
export const REGIONS = {
  /** Also within quotes and items. Behind tildes only Latin letters name a language: `~~~好的` are words. */
  fencedCode:
    /(^|\n)(?:[ \t>]|[-*+][ \t]|\d{1,9}[.)][ \t])*(`{3,}(?![^`\n]*`)|~{3,}(?![^\n]*[^\s -}]))[^\n]*(?:\n[\s\S]*?(?:\n[ \t>]*\2[ \t\r]*(?=\n|$)|$(?![\s\S]))|$(?![\s\S]))/g,
  indentedCode: hideIndentedCode,
  inlineCode: hideInlineCode,
  link: hideLinks,
  address: (text: string, hide: Hide) =>
    replaceFinds(text, findWithinMarks(text, ADDRESS), ({ from, to }) => hide(text.slice(from, to))),
  email: /[\w.%+-]{1,64}@[A-Za-z\d-]+(?:\.[A-Za-z\d-]+)+/g,
  anchor: /<a\b[^<>]*>(?:(?!<a\b)[\s\S])*?<\/a>/gi,
  tag: /<\/?[a-z][^<>\n]*>/gi,
}

const columns = (blank: string): number => blank.replace(/\t/g, '    ').length

/** Lines indented by four are code only after a blank line, and in a list only from four beyond its words. */
function hideIndentedCode(text: string, hide: Hide): string {
  if (!/^(?: {4}| {0,3}\t)/m.test(text)) return text
  let margin = 0
  let mayBegin = true
  const readLine = (line: string) => {
    const isBlank = !line.trim()
    const indent = columns(/^[ \t]*/.exec(line)![0])
    if (mayBegin && !isBlank) {
      margin = Math.min(margin, indent)
      if (indent >= margin + 4) return hide(line)
    }
    mayBegin = isBlank
    const [item] = /^[ \t]*(?:[-*+]|\d{1,9}[.)])[ \t]+/.exec(line) ?? []
    if (item) margin = columns(item)
    return line
  }
  return text.split('\n').map(readLine).join('\n')
}

/** An escaped bracket begins no link. Escapes are read as well, and left, or each of them would be tried as one. */
function hideLinks(text: string, hide: Hide): string {
  return text.replace(ESCAPE_OR_LINK, (found: string) => (found.startsWith('\\') ? found : hide(found)))
}

/**
 * A lone backtick has no other half in the next paragraph, item or row. Backticks without another half are read as
 * well, and left, or each of them would be tried again.
 */
function hideInlineCode(text: string, hide: Hide): string {
  return text.replace(
    /(`+)(?!`)(?:(?:[^\n]|\n(?![ \t]*(?:[-*+|\r\n]|\d+[.)])))*?[^`]\1(?!`))?/g,
    (found: string, ticks: string) => (found === ticks ? found : hide(found)),
  )
}

/**
 * Runs a rewriting step on a text in which the given regions are hidden. Later patterns see
 * the marks of earlier ones, so nothing inside a code block is taken for a link. A text that brings such marks
 * itself would be put together for ever.
 */
export function rewriteOutside(text: string, regions: readonly Region[], rewrite: (text: string) => string): string {
  const saved: string[] = []
  const hide = (found: string) => `\0${saved.push(found) - 1}\0`
  const hidden = regions.reduce(
    (rest, region) => (region instanceof RegExp ? rest.replace(region, (found) => hide(found)) : region(rest, hide)),
    text.replaceAll('\0', ''),
  )
  let result = rewrite(hidden)
  // Marks may stand inside saved regions too.
  for (let depth = 0; depth < regions.length && result.includes('\0'); depth++)
    result = result.replace(/\0(\d+)\0/g, (mark, index: string) => saved[Number(index)] ?? mark)
  return result
}
