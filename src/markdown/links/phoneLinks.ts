import { toTelHref } from '@/core/navigation/safeLinks'
import { isWordCharacter } from './findWithinMarks'
import { REGIONS, rewriteOutside } from './protectRegions'

const GAP = '[ \\t\\u00a0\\u3000-]'
const PHONE = new RegExp(
  [
    `(?:\\+?86${GAP}?)?1[3-9]\\d${GAP}?\\d{4}${GAP}?\\d{4}`,
    `0(?:10|2\\d)${GAP}?\\d{8}`,
    `0[3-9]\\d{2}${GAP}\\d{7,8}`,
    `[48]00${GAP}?\\d{3}${GAP}?\\d{4}|9[56]\\d{3}|10086|10010`,
  ]
    .map((form) => `(?:${form})`)
    .join('|'),
  'g',
)

/** `rewriteOutside` replaces code and links by numbered placeholders. These numbers must not become phone links. */
const isPlaceholder = (text: string, at: number): boolean =>
  text[at - 1] === '\0' && text.slice(0, at).split('\0').length % 2 === 0

/** Turns phone numbers in markdown into `tel:` links, except in code, links and URLs. */
export function linkifyPhoneNumbers(text: string): string {
  if (!text || !/\d{3}/.test(text)) return text
  const { fencedCode, indentedCode, inlineCode, link, address, email, anchor } = REGIONS
  return rewriteOutside(text, [fencedCode, indentedCode, inlineCode, link, address, email, anchor], (open) =>
    open.replace(PHONE, (number: string, at: number) => {
      // The pattern itself can't check the character before the number: older web views don't support a lookbehind.
      const isPartOfLonger = isWordCharacter(open[at - 1]) || /\d/.test(open[at + number.length] ?? '')
      const href = isPartOfLonger || isPlaceholder(open, at) ? '' : toTelHref(number)
      return href ? `[${number}](${href})` : number
    }),
  )
}
