import type { CSSProperties } from 'react'
import { domainNamed, STAR_CORNERS, type SkyStar } from './starSky'

interface SkyDustProps {
  stars: readonly SkyStar[]
  scaleOf: (star: SkyStar) => number
}

const rounded = (value: number): number => Math.round(value * 100) / 100

/**
 * The outline of a star relative to its centre, by size in percent. Cached, because building thousands of outlines
 * takes long.
 */
const outlines = new Map<number, string>()
function outlineOf(scale: number): string {
  const size = Math.max(1, Math.round(scale * 100))
  let outline = outlines.get(size)
  if (!outline) {
    const steps = STAR_CORNERS.map(({ x, y }, at) => {
      const from = STAR_CORNERS[at - 1] ?? { x: 0, y: 0 }
      return `${rounded(((x - from.x) * size) / 100)} ${rounded(((y - from.y) * size) / 100)}`
    })
    outline = `m${steps.join('l')}z`
    outlines.set(size, outline)
  }
  return outline
}

/**
 * Stars so close to each other that each is only a dot. Those with the same domain and brightness share one `path`,
 * because thousands of elements would block a phone for seconds.
 */
export function SkyDust({ stars, scaleOf }: SkyDustProps) {
  const drawings = new Map<string, { star: SkyStar; drawing: string }>()
  for (const star of stars) {
    const key = `${star.domain} ${star.light.toFixed(1)}`
    const before = drawings.get(key)?.drawing ?? ''
    const drawing = `${before}M${rounded(star.x)} ${rounded(star.y)}${outlineOf(scaleOf(star))}`
    drawings.set(key, { star, drawing })
  }
  return [...drawings].map(([key, { star, drawing }]) => (
    <path key={key} d={drawing} className={`sky-dust ${glyphClass(star.light)}`} style={glyphStyle(star)} />
  ))
}

export const glyphClass = (light: number): string => (light > 0.65 ? 'sky-glyph sky-gold-glyph' : 'sky-glyph')

export const glyphStyle = ({ light, domain }: Pick<SkyStar, 'light' | 'domain'>): CSSProperties =>
  ({ '--tone': `var(--domain-${domainNamed(domain).tone})`, fillOpacity: 0.72 + 0.28 * light }) as CSSProperties
