/*
 * Draws stars as single glyphs, or merges them into `SkyDust` where a large overview gets crowded.
 * The distance to the nearest star decides between the two, and also limits the size of glyphs and
 * tap areas. In a focused domain the stars are buttons with names; in the overview they let the
 * pointer through to the domains. A selection adds lines and fades the stars that aren't linked to
 * it.
 */
import { asButton } from './asButton'
import { glyphClass, glyphStyle, SkyDust } from './SkyDust'
import {
  nearestDistances,
  pickStarLabels,
  shortName,
  STAR_CORNERS,
  type Selection,
  type Sky,
  type SkyStar,
} from './starSky'
import { MAX_DRIFTING_STARS } from './useSkySimulation'

interface SkyStarsProps {
  drawn: Sky
  focused: string | undefined
  selectedId: string | undefined
  onSelect: (selection: Selection) => void
}

/**
 * In a domain with more stars than this, only the selected one can show its name.
 */
const MAX_NAMED_STARS = 40
/**
 * Above this number, lines get fainter and the tap radius of unselected stars drops from 18 to 10.
 */
const CROWDED = 24
/** A star has its full size if no other star is closer than this. */
const ROOM = 28
/** In the overview, a star that is closer than this to another one is drawn as a dot. */
const DUST = 4

/** The stars of the visible sky, and the relations of the selected one. */
export function SkyStars({ drawn, focused, selectedId, onSelect }: SkyStarsProps) {
  const { stars, edges } = drawn
  const byId = new Map(stars.map((star) => [star.id, star]))
  // The edges aren't filtered by `selectedId`: with a selection, each one passed in is drawn if
  // both ends are, and its ends count as linked.
  const lines = selectedId ? edges : []
  const linked = new Set(edges.flatMap(({ source, target }) => [source, target]))
  const shown = focused ? stars : []
  const distances = nearestDistances(stars)
  // Dots share one `path` and can't move separately. So they are only used if there are too many stars to animate.
  const isDust = (star: SkyStar) => !focused && stars.length > MAX_DRIFTING_STARS && distances.get(star)! < DUST
  const named = pickStarLabels(shown, edges, selectedId)
  return (
    <>
      <g className="sky-lines" opacity={lines.length > CROWDED ? 0.16 : undefined}>
        {lines.map(({ id, source, target }, index) => {
          const [start, end] = [byId.get(source), byId.get(target)]
          // A relation can lead to a star that isn't among the drawn ones.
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
      <SkyDust stars={stars.filter(isDust)} scaleOf={(star) => distances.get(star)! / ROOM} />
      {stars.map((star, index) => {
        // Skipped here instead of filtered out beforehand, so `index` remains the position in
        // `stars`. The turn of a glyph depends on it: -18, -9, 0, 9 or 18 degrees.
        if (isDust(star)) return null
        const { id, x, y, light } = star
        const isSelected = id === selectedId
        const isDimmed = !!selectedId && !isSelected && !linked.has(id)
        // A star with a light of 0.5 gets 0.52 + 0.14 = 0.66 in a domain and 0.79 in the overview.
        const base = isSelected ? 0.9 : (focused ? 0.52 : 0.65) + 0.28 * light
        // With the nearest star at 14, the scale is at most 14 / 28 = 0.5 and the tap radius at
        // most 7, so the areas of two neighbours don't overlap. A selected star ignores the limit
        // for its scale, but not for its tap area.
        const near = distances.get(star)!
        return (
          <g
            key={id}
            data-star-id={id}
            transform={`translate(${x} ${y})`}
            opacity={isDimmed ? 0.23 : undefined}
            className={focused ? 'sky-star' : 'pointer-events-none'}
            {...(focused && {
              ...asButton(`${star.name}，关联 ${star.connections} 颗岚汐`, () => onSelect({ id, x, y })),
              'aria-pressed': isSelected,
            })}
          >
            <StarGlyph
              star={star}
              isSelected={isSelected}
              scale={isSelected ? base : Math.min(base, near / ROOM)}
              turn={isSelected ? -12 : (index % 5) * 9 - 18}
            />
            {focused && (
              <>
                <circle r={Math.min(isSelected ? 24 : shown.length > CROWDED ? 10 : 18, near / 2)} fill="transparent" />
                <text
                  y={isSelected ? 15 : 12 * base}
                  className="sky-star-name"
                  data-active={isSelected || undefined}
                  data-label-visible={(named.has(id) && (shown.length <= MAX_NAMED_STARS || isSelected)) || undefined}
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
  // A selected star is drawn as if it had full light, which makes it gold and opaque.
  const ownLight = isSelected ? 1 : light
  return (
    <>
      {isSelected && <circle r={15} className="sky-halo" />}
      <path
        d={GLYPH}
        transform={`rotate(${turn}) scale(${scale})`}
        className={glyphClass(ownLight)}
        style={glyphStyle({ light: ownLight, domain })}
      />
    </>
  )
}

/** The path of a five-pointed star with rounded corners. */
const GLYPH = ((): string => {
  const toward = (at: number, other: number): string => {
    // Wraps around the ten corners: -1 becomes 9, and 10 becomes 0.
    const [from, to] = [STAR_CORNERS[at]!, STAR_CORNERS[(other + 10) % 10]!]
    // Both ends of an edge are cut by different shares, 0.3 and 0.16. Together they stay below 1,
    // so a straight piece remains between two curves.
    const share = at % 2 ? 0.16 : 0.3
    return `${(from.x + (to.x - from.x) * share).toFixed(2)} ${(from.y + (to.y - from.y) * share).toFixed(2)}`
  }
  // Each corner is the control point of a curve that starts shortly before it and ends shortly
  // after it. The `L` draws the straight piece from the previous curve.
  const turns = STAR_CORNERS.map(
    ({ x, y }, at) => `${at ? 'L' : 'M'}${toward(at, at - 1)}Q${x.toFixed(2)} ${y.toFixed(2)} ${toward(at, at + 1)}`,
  )
  return `${turns.join('')}z`
})()
