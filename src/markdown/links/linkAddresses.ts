import { findWithinMarks, replaceMatches } from './findWithinMarks'
import { REGIONS, rewriteOutside } from './protectRegions'

const SPACES = '[ \\t\\u00a0\\u3000]*'
const LETTER = '[^\\s()[\\]"\'`<>\\0，。、；：！？（）《》【】“”‘’「」『』]'
/** Matches a web address. Brackets belong to it only in pairs: `(https://a.cn/b_(c))`. */
const HTTPS_ADDRESS = new RegExp(
  `(${SPACES})(https://(?:${LETTER}|\\(${LETTER}*\\)|\\[${LETTER}*\\])+)(${SPACES})`,
  'g',
)
const SENTENCE_MARKS = /[.,;:!?]+$/

const isLineEdge = (character: string | undefined): boolean => character === undefined || character === '\n'

/** Turns bare web addresses in markdown into links; those in code, links and tags stay as written. */
export function autolinkHttpsUrls(text: string): string {
  if (!text.includes('https://')) return text
  const { fencedCode, indentedCode, inlineCode, link, tag } = REGIONS
  return rewriteOutside(text, [fencedCode, indentedCode, inlineCode, link, tag], (open) =>
    replaceMatches(open, findWithinMarks(open, HTTPS_ADDRESS), ({ start, from, to, end }) => {
      const found = open.slice(from, to)
      const address = found.replace(SENTENCE_MARKS, '')
      const marks = found.slice(address.length)
      const before = from > start && !isLineEdge(open[start - 1]) ? ' ' : ''
      const after = end > to && !isLineEdge(open[end]) ? ' ' : ''
      // These characters are escaped, because they are not meant as markdown in a URL: "a~~b~~c".
      const label = address.replace(/[*_~=[\]]/g, '\\$&')
      return `${before}[${label}](${address})${marks}${after}`
    }),
  )
}

const HOST_NAME = /^(?:[a-z\d](?:[a-z\d-]{0,61}[a-z\d])?\.)+[a-z]{2,63}$/i

/** Whether the server may be asked for a page's title: never for this machine or a bare IP address. */
export function isPreviewableUrl(url: string): boolean {
  try {
    const { protocol, hostname } = new URL(url)
    return /^https?:$/.test(protocol) && hostname !== 'localhost' && HOST_NAME.test(hostname)
  } catch {
    return false
  }
}

export const isBareUrlLink = (text: string, href: string): boolean => text.trim() === href

export function getUrlHostname(url: string): string {
  try {
    return new URL(url).hostname
  } catch {
    return ''
  }
}
