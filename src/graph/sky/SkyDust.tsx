import type { CSSProperties } from 'react'
import { domainNamed, STAR_CORNERS, type SkyStar } from './starSky'

interface SkyDustProps {
  stars: readonly SkyStar[]
  scaleOf: (star: SkyStar) => number
}

/**
 * Stars so close to each other that each is a dot. Those of one domain and one light are one drawing: thousands of
 * elements would hold up a phone for seconds.
 */
export function SkyDust({ stars, scaleOf }: SkyDustProps) {
  const drawings = new Map<string, { star: SkyStar; outlines: string }>()
  for (const star of stars) {
    const scale = scaleOf(star)
    const corners = STAR_CORNERS.map(({ x, y }) =>
      [star.x + x * scale, star.y + y * scale].map((value) => value.toFixed(2)).join(' '),
    )
    const key = `${star.domain} ${star.light.toFixed(1)}`
    const outlines = `${drawings.get(key)?.outlines ?? ''}M${corners.join('L')}z`
    drawings.set(key, { star, outlines })
  }
  return [...drawings].map(([key, { star, outlines }]) => (
    <path key={key} d={outlines} className={`sky-dust ${glyphClass(star.light)}`} style={glyphStyle(star)} />
  ))
}

export const glyphClass = (light: number): string => (light > 0.65 ? 'sky-glyph sky-gold-glyph' : 'sky-glyph')

export const glyphStyle = ({ light, domain }: Pick<SkyStar, 'light' | 'domain'>): CSSProperties =>
  ({ '--tone': `var(--domain-${domainNamed(domain).tone})`, fillOpacity: 0.72 + 0.28 * light }) as CSSProperties
