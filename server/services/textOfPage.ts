/** The text of a web page for a model, without the menus of the page. */
import { Parser } from 'htmlparser2'

const [LINK, END] = ['\uE000', '\uE001']
/**
 * Matches short links, and all characters except letters and digits. A line that contains nothing else belongs to a
 * menu.
 */
const SHORT_LINKS = new RegExp(`${LINK}.{0,8}${END}|[^\\p{L}\\p{N}]`, 'gu')

const namesIn = (text: string) => new Set(text.split(' '))
const IGNORED_ELEMENTS = namesIn(
  'nav header footer aside form button select textarea svg noscript script style template iframe',
)
const BLOCK_ELEMENTS = namesIn(
  'title h1 h2 h3 h4 h5 h6 p br hr div section article main blockquote pre figure figcaption ul ol li dl dt dd table caption tr',
)
const TEXT_AFTER: Partial<Record<string, string>> = { a: END, th: ' | ', td: ' | ' }

/** Decodes entities such as `&amp;`, in a text without tags. */
export function decodeEntities(text: string): string {
  let plain = ''
  new Parser({ ontext: (piece) => void (plain += piece) }).end(text)
  return plain
}

/**
 * The deepest nesting that is read, far deeper than in real pages. A page that never closes its elements would keep the
 * parser busy for half a minute.
 */
const DEEPEST = 1000

/** Where the page is nested deeper than `DEEPEST`, the rest of it is ignored. */
export function textOfPage(html: string): string {
  let text = ''
  const open = { all: 0, silent: 0, pre: 0 }
  const count = (name: string, step: 1 | -1) => {
    open.all += step
    if (IGNORED_ELEMENTS.has(name)) open.silent += step
    if (name === 'pre') open.pre += step
    if (BLOCK_ELEMENTS.has(name)) text += '\n'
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
      text += TEXT_AFTER[name] ?? ''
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
