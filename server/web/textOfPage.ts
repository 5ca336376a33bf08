import { convert, type FormatCallback, type HtmlToTextOptions } from 'html-to-text'

const [LINK, END] = ['\uE000', '\uE001']
/** A line that has nothing else is a menu. */
const SHORT_LINKS = new RegExp(`${LINK}.{0,8}${END}|[^\\p{L}\\p{N}]`, 'gu')

const between =
  (before: string, after: string): FormatCallback =>
  (element, walk, builder) => {
    builder.addInline(before)
    walk(element.children, builder)
    builder.addInline(after)
  }

const NO_TEXT = ['nav', 'header', 'footer', 'aside', 'form', 'button', 'select', 'svg', 'img', 'noscript']

const OPTIONS: HtmlToTextOptions = {
  wordwrap: false,
  formatters: { link: between(LINK, END), cell: between('', ' | ') },
  selectors: [
    ...NO_TEXT.map((selector) => ({ selector, format: 'skip' })),
    { selector: 'a', format: 'link' },
    { selector: 'tr', format: 'block' },
    { selector: 'th', format: 'cell' },
    { selector: 'td', format: 'cell' },
  ],
}

export function textOfPage(html: string): string {
  try {
    const lines = convert(html, OPTIONS).split('\n')
    return lines
      .filter((line) => line.replace(SHORT_LINKS, ''))
      .join('\n')
      .replace(/[\uE000\uE001]/g, '')
  } catch {
    // Nested deeper than any page that people write.
    return ''
  }
}
