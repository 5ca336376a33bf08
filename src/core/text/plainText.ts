/** Cuts a text after `max` characters. A simple emoji counts as one character, so that it is not cut in half. */
export function truncateText(text: string, max: number, ellipsis = '…'): string {
  if (max <= 0) return ''
  const characters = Array.from(text)
  return characters.length <= max ? text : characters.slice(0, max).join('') + ellipsis
}

/** The text of an HTML string. `DOMParser` runs no scripts and loads no files. */
export function htmlToPlainText(html: string, max = 150): string {
  if (!html) return ''
  if (typeof DOMParser === 'undefined') return html.replace(/<[^>]*>/g, '').slice(0, max)
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  return (body.textContent ?? '').trim().slice(0, max)
}
