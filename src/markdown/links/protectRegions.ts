import { findWithinMarks, replaceMatches } from './findWithinMarks'

type Hide = (found: string) => string
type Region = RegExp | ((text: string, hide: Hide) => string)

const ADDRESS = /()(https?:\/\/[^\s<>"'`\0，。、；：！？（）《》【】“”‘’「」『』]+)()/g

/** A link or picture. Its text and its address may each contain a pair of brackets: `[[1]](https://a.cn/b_(c))`. */
export const LINK = /!?\[((?:\\.|\[(?:\\.|[^[\]\\\n])*\]|[^[\]\\]){0,5000})\]\((?:[^()\n]|\([^()\n]*\))*\)/g
const ESCAPE_OR_LINK = new RegExp(`\\\\.|${LINK.source}`, 'g')

/**
 * Regions of markdown that rewriting steps must not change. Each pattern stops where the next region of its kind
 * begins. Otherwise a text with thousands of opening marks would be searched to its end for each of them, which takes
 * minutes.
 */
export const REGIONS = {
  /** Also in quotes and list items. After `~~~` only Latin letters name a language: `~~~好的` is plain text. */
  fencedCode:
    /(^|\n)(?:[ \t>]|[-*+][ \t]|\d{1,9}[.)][ \t])*(`{3,}(?![^`\n]*`)|~{3,}(?![^\n]*[^\s -}]))[^\n]*(?:\n[\s\S]*?(?:\n[ \t>]*\2[ \t\r]*(?=\n|$)|$(?![\s\S]))|$(?![\s\S]))/g,
  indentedCode: hideIndentedCode,
  inlineCode: hideInlineCode,
  link: hideLinks,
  address: (text: string, hide: Hide) =>
    replaceMatches(text, findWithinMarks(text, ADDRESS), ({ from, to }) => hide(text.slice(from, to))),
  email: /[\w.%+-]{1,64}@[A-Za-z\d-]+(?:\.[A-Za-z\d-]+)+/g,
  anchor: /<a\b[^<>]*>(?:(?!<a\b)[\s\S])*?<\/a>/gi,
  tag: /<\/?[a-z][^<>\n]*>/gi,
}

const columns = (blank: string): number => blank.replace(/\t/g, '    ').length

/**
 * Lines indented by four spaces are code only after a blank line. In a list item, the four spaces are counted from the
 * beginning of the item's text.
 */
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

/**
 * The pattern also matches escaped characters, which stay unchanged. Otherwise an escaped bracket would begin a link.
 */
function hideLinks(text: string, hide: Hide): string {
  return text.replace(ESCAPE_OR_LINK, (found: string) => (found.startsWith('\\') ? found : hide(found)))
}

/**
 * A code span doesn't continue in the next paragraph, list item or table row. The pattern also matches backticks
 * without closing ones, which stay unchanged. Otherwise the search would start again in the middle of them.
 */
function hideInlineCode(text: string, hide: Hide): string {
  return text.replace(
    /(`+)(?!`)(?:(?:[^\n]|\n(?![ \t]*(?:[-*+|\r\n]|\d+[.)])))*?[^`]\1(?!`))?/g,
    (found: string, ticks: string) => (found === ticks ? found : hide(found)),
  )
}

/**
 * Runs `rewrite` on a text in which the given regions are hidden: each is replaced by its number between two `\0`.
 * Regions are hidden one after the other, so a link inside a code block is not found. `\0` is removed from the text
 * first, or it could be mistaken for a hidden region.
 */
export function rewriteOutside(text: string, regions: readonly Region[], rewrite: (text: string) => string): string {
  const saved: string[] = []
  const hide = (found: string) => `\0${saved.push(found) - 1}\0`
  const hidden = regions.reduce(
    (rest, region) => (region instanceof RegExp ? rest.replace(region, (found) => hide(found)) : region(rest, hide)),
    text.replaceAll('\0', ''),
  )
  let result = rewrite(hidden)
  // A hidden region may contain others, so this is repeated.
  for (let depth = 0; depth < regions.length && result.includes('\0'); depth++)
    result = result.replace(/\0(\d+)\0/g, (mark, index: string) => saved[Number(index)] ?? mark)
  return result
}
