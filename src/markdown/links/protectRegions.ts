import { findWithinMarks, replaceMatches } from './findWithinMarks'

type Hide = (found: string) => string
type Region = RegExp | ((text: string, hide: Hide) => string)

const ADDRESS = /()(https?:\/\/[^\s<>"'`\0，。、；：！？（）《》【】“”‘’「」『』]+)()/g

/** A link or picture. Its text and its address may each contain a pair of brackets: `[[1]](https://a.cn/b_(c))`. */
export const LINK = /!?\[((?:\\.|\[(?:\\.|[^[\]\\\n])*\]|[^[\]\\]){0,5000})\]\((?:[^()\n]|\([^()\n]*\))*\)/g
const ESCAPE_OR_LINK = new RegExp(`\\\\.|${LINK.source}`, 'g')

/**
 * Parts of markdown, such as code and links, that must stay unchanged while the rest of the text is rewritten. A
 * pattern must not search the whole rest of the text for each opening mark, such as `<a>`: a text with thousands of
 * them would take minutes.
 */
export const REGIONS = {
  /**
   * Code between lines of backticks or `~~~`, also in quotes and list items. `~~~好的` is plain text, because no
   * programming language has a Chinese name.
   */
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
 * that are never closed, which stay unchanged. Otherwise the second backtick in "``a`" would begin a code span.
 */
function hideInlineCode(text: string, hide: Hide): string {
  return text.replace(
    /(`+)(?!`)(?:(?:[^\n]|\n(?![ \t]*(?:[-*+|\r\n]|\d+[.)])))*?[^`]\1(?!`))?/g,
    (found: string, ticks: string) => (found === ticks ? found : hide(found)),
  )
}

/**
 * Changes a text with `rewrite`, except in the given regions, such as code. While `rewrite` runs, each region is
 * replaced by a placeholder: a number between two `\0`. Any `\0` of the text itself is removed first, because it could
 * be mistaken for a placeholder.
 */
export function rewriteOutside(text: string, regions: readonly Region[], rewrite: (text: string) => string): string {
  const saved: string[] = []
  const hide = (found: string) => `\0${saved.push(found) - 1}\0`
  const hidden = regions.reduce(
    (rest, region) => (region instanceof RegExp ? rest.replace(region, (found) => hide(found)) : region(rest, hide)),
    text.replaceAll('\0', ''),
  )
  let result = rewrite(hidden)
  // A region may contain the placeholders of others, so this is repeated.
  for (let depth = 0; depth < regions.length && result.includes('\0'); depth++)
    result = result.replace(/\0(\d+)\0/g, (mark, index: string) => saved[Number(index)] ?? mark)
  return result
}
