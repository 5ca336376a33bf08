/*
 * Turns each star into a style and paints it in layers from back to front: glows, rays and dashed
 * ring, then the sphere with its highlight, and finally the orbiting dots, the name and the
 * ripples. The order matters, because the sphere hides the inner ends of the rays and the name has
 * to stay readable on top. The helpers share one brush and rely on the alpha that the loop sets
 * for each star. Only the sphere comes from the cache; the other layers are drawn anew in each
 * frame.
 */
import { drawCached } from './drawCached'
import { starRadius, type LayoutNode } from './forces'
import type { GraphPicture } from './GraphPicture'
import { darkenColor, disc, FALLBACK_STAR_COLOR, glow, lightenColor, line, ring, TURN, withAlpha } from './starPaints'

interface StarDrawStyle {
  x: number
  y: number
  level: number
  importance: number
  radius: number
  color: string
  isSelected: boolean
  isSearched: boolean
  isInPath: boolean
  isHovered: boolean
  /** Dimmed stars are almost transparent. */
  alpha: number
  /** A factor for the size of the rays, which changes over time. */
  pulse: number
}

/** Draws the stars as glowing spheres with rays, rings and names. */
export function drawGraphStars(picture: GraphPicture): void {
  const { brush, stars, visibleIds, relatedIds, path, isDetailed } = picture
  brush.textAlign = 'center'
  brush.textBaseline = 'middle'
  for (const star of stars) {
    // With related stars or a path, hidden stars are drawn as well, so that a highlighted one
    // can't be missing.
    if (!relatedIds && !path && !visibleIds.has(star.id)) continue
    const style = styleOf(star, picture)
    brush.globalAlpha = style.alpha
    // `styleOf` gives an alpha of either 0.08 or 1, so this and the following limits all separate
    // dimmed stars from the others. A dimmed star keeps its sphere and possibly its name.
    if (isDetailed && style.alpha > 0.15) drawGlows(brush, style)
    if (isDetailed && style.alpha > 0.2) {
      drawRays(brush, style)
      if (style.importance > 0.5 || style.level > 3) drawDashedRing(brush, style, picture.time)
    }
    drawCore(brush, style)
    if (isDetailed && style.alpha > 0.3) drawHighlight(brush, style)
    if (isDetailed && style.alpha > 0.2 && !style.isSelected) drawOrbit(brush, style, picture.time)
    // Without `namedIds` every drawn star gets its name. With it, only the listed stars and the
    // selected one do.
    if (style.isSelected || (picture.namedIds?.has(star.id) ?? true))
      drawName(brush, star.name, style, picture.radiusScale)
    if (style.isSelected) drawRipples(brush, style, picture.time)
  }
  brush.globalAlpha = 1
}

function styleOf(star: LayoutNode, picture: GraphPicture): StarDrawStyle {
  const { relatedIds, centreId, time } = picture
  const { id, x, y, name, level = 0, importance = 0 } = star
  const isSelected = id === picture.selectedId
  // The characters shift the phase of the pulse, so that stars don't all pulse in step.
  // `charCodeAt` returns NaN beyond the end of the name, for example at 1 in a name of one letter,
  // and `|| 0` replaces it.
  const codeAt = (at: number) => name.charCodeAt(at) || 0
  // A path alone dims no star; that takes `relatedIds`.
  const isDimmed = !!relatedIds && !relatedIds.has(id) && id !== centreId
  return {
    x,
    y,
    level,
    importance,
    radius: starRadius(star, picture.radiusScale),
    color: picture.colors[star.type] ?? FALLBACK_STAR_COLOR,
    isSelected,
    isSearched: !!picture.searchedIds?.has(id),
    isInPath: !!picture.path?.nodeIds.has(id),
    isHovered: id === picture.hoveredId,
    alpha: isDimmed ? 0.08 : 1,
    pulse: isSelected
      ? 0.85 + 0.15 * Math.sin(2.5 * time + 0.1 * codeAt(0))
      : 0.9 + 0.1 * Math.sin(1.5 * time + 0.1 * codeAt(1)),
  }
}

type Brush = CanvasRenderingContext2D

/**
 * Two hex digits are appended to `color` as its alpha, so it must have the form #rrggbb. For
 * example, '30' is 48 / 255, or about 0.19. The same holds for the rays, the orbit and the
 * selected core.
 */
function drawGlows(brush: Brush, { x, y, radius, color, isHovered, isSelected }: StarDrawStyle): void {
  const aura = 3.5 * radius * (isHovered && !isSelected ? 1.3 : 1)
  brush.fillStyle = glow(brush, { x, y, from: 0.6 * radius, to: aura }, [
    [0, `${color}${isHovered ? '28' : '18'}`],
    [0.5, `${color}${isHovered ? '10' : '08'}`],
    [1, `${color}00`],
  ])
  disc(brush, x, y, aura)
  brush.fillStyle = glow(brush, { x, y, from: 0.7 * radius, to: 2.2 * radius }, [
    [0, `${color}${isSelected ? '50' : '30'}`],
    [0.6, `${color}0a`],
    [1, `${color}00`],
  ])
  disc(brush, x, y, 2.2 * radius)
}

function drawRays(brush: Brush, style: StarDrawStyle): void {
  const { x, y, level, importance, radius, color, isSelected, isInPath, pulse } = style
  if (!(importance > 0.3 || level > 0 || isSelected || isInPath)) return
  // Level 2 and importance 0.5 give floor(2 + 3) = 5 rays. The limits keep at least 2 for a
  // selected star without level or importance, and at most 12.
  const count = Math.min(12, Math.max(2, Math.floor(level + 6 * importance)))
  // For a selected star the pulse counts twice, which makes the change more visible: at 1 the rays
  // are 3 radii long, at 0.7 about 2.
  const length = radius * (isSelected ? 2.5 + 0.5 * pulse : 1.8 + 0.08 * level) * pulse
  const start = 0.8 * radius
  const ray = (angle: number, reach: number) => {
    const [dx, dy] = [Math.cos(angle), Math.sin(angle)]
    line(brush, x + dx * start, y + dy * start, x + dx * (start + reach), y + dy * (start + reach))
  }
  for (let k = 0; k < count; k++) {
    const angle = (TURN * k) / count + Math.PI / 4
    const [dx, dy] = [Math.cos(angle), Math.sin(angle)]
    const end = start + length
    // The gradient lies in the coordinates of the canvas, so each ray needs its own along its
    // direction.
    const fade = brush.createLinearGradient(x + dx * start, y + dy * start, x + dx * end, y + dy * end)
    fade.addColorStop(0, `${color}50`)
    fade.addColorStop(1, `${color}00`)
    brush.strokeStyle = fade
    brush.lineWidth = isSelected ? 2 : 1.2
    ray(angle, length)
    brush.strokeStyle = `${color}25`
    brush.lineWidth = 0.6
    ray(angle - Math.PI / 8, 0.5 * length)
    ray(angle + Math.PI / 8, 0.5 * length)
  }
}

function drawDashedRing(brush: Brush, { x, y, radius, color, level }: StarDrawStyle, time: number): void {
  // The alpha grows slowly with the level: level 4 gives (48 + 7) / 255, or about 0.22.
  brush.strokeStyle = withAlpha(color, (0x30 + Math.round(5 + level / 2)) / 255)
  brush.lineWidth = 0.8
  // The ring flickers. With reduced motion `time` is always 0, and the ring stays the same.
  brush.setLineDash([3, time ? 8 + 4 * Math.random() : 10])
  brush.lineDashOffset = 30 * time
  ring(brush, x, y, 1.3 * radius)
  // Otherwise the outline of the sphere, the names and the ripples would be dashed too.
  brush.setLineDash([])
}

function drawCore(brush: Brush, { x, y, radius, color, isSelected, isInPath, isSearched }: StarDrawStyle): void {
  // The first match wins: a selected star on the path looks selected, and a searched one on the
  // path looks like the path.
  const look = isSelected ? 'selected' : isInPath ? 'path' : isSearched ? 'searched' : 'ordinary'
  drawCached(brush, `${look} ${color}`, { x, y, radius }, (own, size) => {
    // The cached picture has its origin at the centre of the star. `heart` lies up and to the left
    // of it, which makes the sphere look lit from that side.
    const [off, from] = look === 'ordinary' ? [0.25, 0.08] : [0.2, 0.05]
    const heart = { x: -off * size, y: -off * size }
    own.fillStyle = glow(own, { x: 0, y: 0, from: from * size, to: size, heart }, CORES[look](color))
    disc(own, 0, 0, size)
  })
  if (!isSelected) return
  // The outline is drawn outside the cache. That way it stays 2.5 px wide at any radius and isn't
  // cut off at the edge of the picture.
  brush.strokeStyle = 'rgba(255,255,255,0.6)'
  brush.lineWidth = 2.5
  ring(brush, x, y, radius)
}

const CORES: Readonly<Record<'selected' | 'path' | 'searched' | 'ordinary', (color: string) => [number, string][]>> = {
  selected: (color) => [
    [0, '#ffffff'],
    [0.4, color],
    [1, `${color}80`],
  ],
  path: () => [
    [0, '#fffef0'],
    [0.4, '#f59e0b'],
    [1, '#92400e'],
  ],
  searched: () => [
    [0, '#ffffff'],
    [0.4, '#fbbf24'],
    [1, '#fbbf2480'],
  ],
  // The outermost colour gets an alpha of 0xaa / 255, about 0.67. The replacement needs
  // `darkenColor` to return text of the form `rgb(...)`.
  ordinary: (color) => [
    [0, lightenColor(color)],
    [0.35, color],
    [0.75, darkenColor(color, 30)],
    [
      1,
      darkenColor(color, 60)
        .replace('rgb(', 'rgba(')
        .replace(')', `,${0xaa / 255})`),
    ],
  ],
}

function drawHighlight(brush: Brush, { x, y, radius, alpha }: StarDrawStyle): void {
  // The spot reaches 0.35 + 0.45 = 0.8 radii from the centre, so it stays within the sphere.
  const [cx, cy] = [x - 0.25 * radius, y - 0.25 * radius]
  const heart = { x: x - 0.3 * radius, y: y - 0.3 * radius }
  brush.fillStyle = glow(brush, { x: cx, y: cy, from: 0, to: 0.45 * radius, heart }, [
    [0, `rgba(255,255,255,${0.7 * alpha})`],
    [1, 'rgba(255,255,255,0)'],
  ])
  disc(brush, cx, cy, 0.45 * radius)
}

function drawOrbit(brush: Brush, { x, y, radius, color, level, importance }: StarDrawStyle, time: number): void {
  if (!(importance > 0.35 || level > 0)) return
  // Level 6 and importance 0.7 give 2 + 2 = 4 dots. Level 1 without importance gives 0, which is
  // raised to 1.
  const count = Math.max(1, Math.floor(level / 3) + Math.floor(3 * importance))
  brush.fillStyle = `${color}80`
  for (let k = 0; k < count; k++) {
    // Each dot is faster and farther out than the one before. The offset of 2.1 spreads them
    // around the star even when `time` is 0.
    const angle = (time * (0.3 + 0.15 * k) + 2.1 * k) % TURN
    const distance = (1.5 + 0.2 * k) * radius
    disc(brush, x + Math.cos(angle) * distance, y + Math.sin(angle) * distance, 1.2)
  }
}

function drawName(brush: Brush, name: string, { x, y, color, isSelected, alpha }: StarDrawStyle, scale: number): void {
  // The size follows the full length of the name, before it is shortened. At scale 1, four letters
  // give 10 px; from six letters on it stays at 9, even where the formula turns negative.
  brush.font = `${Math.max(9, (12 - 0.5 * name.length) * scale)}px sans-serif`
  const text = name.length > 6 ? `${name.slice(0, 5)}...` : name
  // A dark outline, because white text isn't readable on the bright spot of the sphere.
  brush.strokeStyle = `rgba(0,0,0,${0.6 * alpha})`
  brush.lineWidth = 3
  brush.lineJoin = 'round'
  // The outline comes before the filling, as it would otherwise cover the inner half of its stroke
  // on the letters.
  brush.strokeText(text, x, y)
  brush.fillStyle = isSelected ? color : `rgba(255,255,255,${0.85 * alpha})`
  brush.fillText(text, x, y)
}

const RIPPLE_SECONDS = 2.5

function drawRipples(brush: Brush, { x, y, radius, color, alpha }: StarDrawStyle, time: number): void {
  brush.strokeStyle = color
  // Two rings run half a cycle apart. At `time` 1 the shares are 0.4 and 0.9, so the radii are 2
  // and 3.25 times that of the star, and the outer ring is almost gone.
  for (const lead of [0, 0.5]) {
    const share = ((time % RIPPLE_SECONDS) / RIPPLE_SECONDS + lead) % 1
    brush.globalAlpha = 0.25 * (1 - share) * alpha
    brush.lineWidth = 1 + 1.5 * (1 - share)
    ring(brush, x, y, (1 + 2.5 * share) * radius)
  }
  brush.globalAlpha = alpha
}
