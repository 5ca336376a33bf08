/** The words of a web page, without its menus, as a model reads them. */
import { Parser } from 'htmlparser2'

const [LINK, END] = ['\uE000', '\uE001']
/** A line that has nothing else is a menu. */
const SHORT_LINKS = new RegExp(`${LINK}.{0,8}${END}|[^\\p{L}\\p{N}]`, 'gu')

const namesIn = (text: string) => new Set(text.split(' '))
const NO_TEXT = namesIn('nav header footer aside form button select textarea svg noscript script style template iframe')
const OWN_LINE = namesIn(
  'title h1 h2 h3 h4 h5 h6 p br hr div section article main blockquote pre figure figcaption ul ol li dl dt dd table caption tr',
)
const BEHIND: Partial<Record<string, string>> = { a: END, th: ' | ', td: ' | ' }

/** `&amp;` and the like as one reads them. For a text without tags. */
export function withPlainSigns(text: string): string {
  let plain = ''
  new Parser({ ontext: (piece) => void (plain += piece) }).end(text)
  return plain
}

/** Far deeper than people's pages. In one that only ever opens elements the parser would be lost for half a minute. */
const DEEPEST = 1000

/** Nothing of what stands behind a place that is too deep. */
export function textOfPage(html: string): string {
  let text = ''
  const open = { all: 0, silent: 0, pre: 0 }
  const count = (name: string, step: 1 | -1) => {
    open.all += step
    if (NO_TEXT.has(name)) open.silent += step
    if (name === 'pre') open.pre += step
    if (OWN_LINE.has(name)) text += '\n'
  }
  const parser = new Parser({
    onopentagname(name) {
      count(name, 1)
      if (name === 'a') text += LINK
      if (open.all > DEEPEST) parser.pause()
    },
    ontext(piece) {
      if (!open.silent) text += open.pre ? piece : piece.replace(/\s+/g, ' ')
    },
    onclosetag(name) {
      text += BEHIND[name] ?? ''
      count(name, -1)
    },
  })
  parser.end(html)
  return text
    .split('\n')
    .filter((line) => line.replace(SHORT_LINKS, ''))
    .join('\n')
    .replace(/[\uE000\uE001]|^ (?! )| $/gm, '')
}
