import type { CSSProperties } from 'react'
import { asButton } from './asButton'
import {
  domainNamed,
  nearestDistance,
  pickStarLabels,
  shortName,
  type Selection,
  type Sky,
  type SkyStar,
} from './starSky'

interface SkyStarsProps {
  drawn: Sky
  focused: string | undefined
  selectedId: string | undefined
  onSelect: (selection: Selection) => void
}

const MOST_NAMED_STARS = 40
const CROWDED = 24

/** The stars of the drawn sky, and the relations of the selected one. */
export function SkyStars({ drawn, focused, selectedId, onSelect }: SkyStarsProps) {
  const { stars, edges } = drawn
  const byId = new Map(stars.map((star) => [star.id, star]))
  const lines = selectedId ? edges : []
  const linked = new Set(edges.flatMap(({ source, target }) => [source, target]))
  const shown = focused ? stars : []
  const named = pickStarLabels(shown, edges, selectedId)
  return (
    <>
      <g className="sky-lines" opacity={lines.length > CROWDED ? 0.16 : undefined}>
        {lines.map(({ id, source, target }, index) => {
          const [start, end] = [byId.get(source), byId.get(target)]
          if (!start || !end) return null
          return (
            <line
              key={id}
              data-edge-index={index}
              data-highlighted="true"
              x1={start.x}
              y1={start.y}
              x2={end.x}
              y2={end.y}
            />
          )
        })}
      </g>
      {stars.map((star, index) => {
        const { id, x, y, light } = star
        const isSelected = id === selectedId
        const isBehind = !!selectedId && !isSelected && !linked.has(id)
        const base = isSelected ? 0.9 : (focused ? 0.52 : 0.65) + 0.28 * light
        const near = nearestDistance(star, stars)
        return (
          <g
            key={id}
            data-star-id={id}
            transform={`translate(${x} ${y})`}
            opacity={isBehind ? 0.23 : undefined}
            className={focused ? 'sky-star' : 'pointer-events-none'}
            {...(focused && {
              ...asButton(`${star.name}，关联 ${star.connections} 颗岚汐`, () => onSelect({ id, x, y })),
              'aria-pressed': isSelected,
            })}
          >
            <StarGlyph
              star={star}
              isSelected={isSelected}
              scale={isSelected ? base : Math.min(base, near / 28)}
              turn={isSelected ? -12 : (index % 5) * 9 - 18}
            />
            {focused && (
              <>
                <circle r={Math.min(isSelected ? 24 : shown.length > CROWDED ? 10 : 18, near / 2)} fill="transparent" />
                <text
                  y={isSelected ? 15 : 12 * base}
                  className="sky-star-name"
                  data-active={isSelected || undefined}
                  data-label-visible={(named.has(id) && (shown.length <= MOST_NAMED_STARS || isSelected)) || undefined}
                >
                  {shortName(star.name)}
                </text>
              </>
            )}
          </g>
        )
      })}
    </>
  )
}

interface StarGlyphProps {
  star: SkyStar
  isSelected: boolean
  scale: number
  turn: number
}

function StarGlyph({ star: { light, domain }, isSelected, scale, turn }: StarGlyphProps) {
  const isBright = isSelected || light > 0.65
  return (
    <>
      {isSelected && <circle r={15} className="sky-halo" />}
      <path
        d={GLYPH}
        transform={`rotate(${turn}) scale(${scale})`}
        className={isBright ? 'sky-glyph sky-gold-glyph' : 'sky-glyph'}
        style={
          {
            '--tone': `var(--domain-${domainNamed(domain).tone})`,
            fillOpacity: isSelected ? 1 : 0.72 + 0.28 * light,
          } as CSSProperties
        }
      />
    </>
  )
}

/** Five points, softened. */
const GLYPH = ((): string => {
  const corners = Array.from({ length: 10 }, (_, at) => {
    const [far, angle] = [at % 2 ? 6.2 : 12.4, (at * Math.PI) / 5 - Math.PI / 2]
    return { x: far * Math.cos(angle), y: far * Math.sin(angle) }
  })
  const toward = (at: number, other: number): string => {
    const [from, to] = [corners[at]!, corners[(other + 10) % 10]!]
    const share = at % 2 ? 0.16 : 0.3
    return `${(from.x + (to.x - from.x) * share).toFixed(2)} ${(from.y + (to.y - from.y) * share).toFixed(2)}`
  }
  const turns = corners.map(
    ({ x, y }, at) => `${at ? 'L' : 'M'}${toward(at, at - 1)}Q${x.toFixed(2)} ${y.toFixed(2)} ${toward(at, at + 1)}`,
  )
  return `${turns.join('')}z`
})()
