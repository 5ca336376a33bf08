import type { FootprintPoint } from './FootprintPoint'
import './markers.css'

const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** The map script takes markers as HTML, so everything that comes from the user has to be escaped. */
export function markerHtml({ type, thumbnailUrl }: Partial<FootprintPoint>, count?: number): string {
  const counted = count === undefined ? '' : `<b class="footprint-count">${count}</b>`
  if (!thumbnailUrl)
    return count === undefined
      ? `<div class="footprint-dot" data-type="${type === 'diary' ? 'diary' : 'image'}"></div>`
      : `<div class="footprint-group">${count}</div>`
  const badge = type === 'diary' ? '<b class="footprint-badge">记</b>' : ''
  return `<div class="footprint-thumb"><img src="${escapeHtml(thumbnailUrl)}" alt="">${badge}${counted}</div>`
}
