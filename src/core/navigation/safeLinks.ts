/** Whether an address may stand as a link at all: no script, no data, no way around the app's own links. */
export const isSafeLinkHref = (href: string | undefined): boolean => /^\s*(https?:\/\/|mailto:|tel:)/i.test(href ?? '')

export const isTelHref = (href: string): boolean => /^\s*tel:/i.test(href)

export const telHrefToNumber = (href: string): string => href.trim().replace(/^tel:/i, '').trim()

/** A phone number as people write it, as an address that dials; empty when it holds no digit. */
export function toTelHref(text: string): string {
  const digits = text.replace(/\D/g, '')
  if (!digits) return ''
  if (text.trim().startsWith('+')) return `tel:+${digits}`
  return /^861[3-9]\d{9}$/.test(digits) ? `tel:+${digits}` : `tel:${digits}`
}
