import { ALL_MARKS, writeMarkdown, type Letter, type TextMark } from './formattedText'

/** Converts text that was copied from a web page or a document to markdown, so that it keeps its formats. */

const BLOCKS =
  'address article aside blockquote dd div dl dt fieldset figure figcaption footer form header main nav p pre section table tr td th ul ol li h1 h2 h3 h4 h5 h6 hr'
const isBlock = new Set(BLOCKS.split(' '))
const isSkipped = new Set(['style', 'script', 'meta', 'link', 'title', 'head', 'template', 'noscript', 'svg'])

type Look = Partial<Record<TextMark, boolean>>

export function htmlToMarkdown(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  return blocksOf(body, '')
    .join('\n')
    .replace(/\u00a0/g, ' ')
    .replace(/[ \t]+$/gm, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

const BLOCK_MARK = /^(?:#{1,6}|[-+*>]|\d+\.) /

/**
 * A heading or list item that is pasted into the middle of a line would show its mark as plain text. So this removes the
 * mark, or begins a new paragraph if several lines are pasted.
 */
export function fitPastedMarkdown(before: string, markdown: string): string {
  if (!before.trim() || !BLOCK_MARK.test(markdown)) return markdown
  const isNewItem = /^\s*(?:[-+*>]|\d+\.)\s*$/.test(before)
  return isNewItem || !markdown.includes('\n') ? markdown.replace(BLOCK_MARK, '') : `\n\n${markdown}`
}

/** Converts the content of an element to lines of markdown, with an empty line after each paragraph. */
function blocksOf(parent: Element, indent: string): string[] {
  const lines: string[] = []
  let words: Letter[] = []
  const addPlain = (text: string) => words.push({ text, formats: [] })
  const endParagraph = () => {
    const text = writeMarkdown(words).trim()
    words = []
    if (text) lines.push(...text.split('\n').map((line) => indent + line.trim()), '')
  }
  const visit = (node: Node, look: Look) => {
    if (node.nodeType === Node.TEXT_NODE) {
      const text = (node.textContent ?? '').replace(keepsLines(node) ? /[ \t\r]+/g : /[ \t\r\n]+/g, ' ')
      const formats = ALL_MARKS.filter((mark) => look[mark])
      words.push(...text.split('').map((letter) => ({ text: letter, formats })))
      return
    }
    if (!(node instanceof Element)) return
    const tag = node.tagName.toLowerCase()
    if (isSkipped.has(tag)) return
    if (tag === 'br') addPlain('\n')
    else if (tag === 'img') addPlain(pictureOf(node))
    else if (tag === 'a') addPlain(linkOf(node))
    else if (isBlock.has(tag)) {
      endParagraph()
      lines.push(...blockLines(node, tag, indent))
    } else {
      const own = lookOf(node, tag, look)
      node.childNodes.forEach((child) => visit(child, own))
    }
  }
  const look = lookOf(parent, parent.tagName.toLowerCase(), {})
  parent.childNodes.forEach((child) => visit(child, look))
  endParagraph()
  return lines
}

/** Whether line breaks in the text are visible. Browsers add the `white-space` style to what they copy. */
const keepsLines = ({ parentElement }: Node): boolean => {
  const style = parentElement?.closest('[style*="white-space"]')?.getAttribute('style') ?? ''
  return /white-space(?:-collapse)?:\s*(?:pre|break-spaces)/.test(style)
}

function blockLines(block: Element, tag: string, indent: string): string[] {
  if (tag === 'hr') return ['---', '']
  if (tag === 'ul' || tag === 'ol') return listLines(block, tag, indent)
  if (tag === 'pre') return ['```', block.textContent ?? '', '```', '']
  const inner = blocksOf(block, indent)
  if (tag === 'tr') return [inner.filter(Boolean).join(' ')]
  // Notes and emails put each line into a `div`, and an empty line into a `div` with a `br`. No empty line is added
  // between them.
  if (tag === 'div' && !block.querySelector(BLOCKS.replaceAll(' ', ',')))
    return !inner.length && block.querySelector('br') ? [''] : trimEnd(inner)
  if (tag === 'blockquote') return [...trimEnd(inner).map((line) => `> ${line}`.trim()), '']
  if (/^h[1-6]$/.test(tag)) return [`${'#'.repeat(Number(tag[1]))} ${inner.join(' ').replaceAll('**', '').trim()}`, '']
  // Word writes its lists as paragraphs that begin with a dot or a number.
  if (/MsoListParagraph/.test(block.className)) {
    const text = inner.join(' ').trim()
    const item = text.replace(/^[·•o§]\s*/, '')
    return [item === text ? text.replace(/^(\d+)[.、]\s*/, '$1. ') : `- ${item}`]
  }
  return inner
}

function listLines(list: Element, tag: string, indent: string): string[] {
  const items = Array.from(list.children).flatMap((item, at) => {
    // Some pages put a list into a list, without an item around it.
    if (/^[uo]l$/i.test(item.tagName)) return listLines(item, item.tagName.toLowerCase(), `${indent}  `).filter(Boolean)
    const marker = tag === 'ol' ? `${at + 1}. ` : '- '
    const [first = '', ...others] = blocksOf(item, '').filter(Boolean)
    return [indent + marker + first, ...others.map((line) => indent + ' '.repeat(marker.length) + line)]
  })
  return [...items, '']
}

const trimEnd = (lines: string[]): string[] => (lines[lines.length - 1] === '' ? lines.slice(0, -1) : lines)

function lookOf(element: Element, tag: string, outer: Look): Look {
  const style = element.getAttribute('style') ?? ''
  const look = { ...outer }
  if (tag === 'b' || tag === 'strong') look.bold = true
  if (tag === 'i' || tag === 'em') look.italic = true
  if (tag === 'u' || tag === 'ins') look.underline = true
  if (tag === 's' || tag === 'del' || tag === 'strike') look.strike = true
  if (tag === 'mark') look.highlight = true
  // The style counts more than the tag: some pages wrap everything in <b style="font-weight:normal">.
  const weight = /font-weight:\s*(\w+)/.exec(style)?.[1]
  if (weight) look.bold = weight === 'bold' || Number(weight) >= 600
  const slant = /font-style:\s*(\w+)/.exec(style)?.[1]
  if (slant) look.italic = slant === 'italic'
  return look
}

const isWebAddress = (address: string | null): address is string => /^https?:\/\/[^\s()<>]+$/i.test(address ?? '')

function pictureOf(image: Element): string {
  const src = image.getAttribute('src')
  return isWebAddress(src) ? `![${(image.getAttribute('alt') ?? '').replace(/[[\]\n]/g, '')}](${src})` : ''
}

function linkOf(link: Element): string {
  const href = link.getAttribute('href')
  const text = blocksOf(link, '').filter(Boolean).join(' ')
  return isWebAddress(href) && text && text !== href ? `[${text}](${href})` : text
}
