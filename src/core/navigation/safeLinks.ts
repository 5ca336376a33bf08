/**
 * Whether a text may contain this URL as a link. Scripts and data URLs are refused, and relative URLs too, because
 * links within the app are handled separately.
 */
export const isSafeLinkHref = (href: string | undefined): boolean => /^\s*(https?:\/\/|mailto:|tel:)/i.test(href ?? '')

export const isTelHref = (href: string): boolean => /^\s*tel:/i.test(href)

export const telHrefToNumber = (href: string): string => href.trim().replace(/^tel:/i, '').trim()

/** Converts a phone number in any format to a "tel:" URL. Empty if the text has no digits. */
export function toTelHref(text: string): string {
  const digits = text.replace(/\D/g, '')
  if (!digits) return ''
  if (text.trim().startsWith('+')) return `tel:+${digits}`
  return /^861[3-9]\d{9}$/.test(digits) ? `tel:+${digits}` : `tel:${digits}`
}
