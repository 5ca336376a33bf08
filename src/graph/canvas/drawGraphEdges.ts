/*
 * Goes through the edges once and draws each as a wide, faint glow under a narrower line, followed
 * by the moving lights. `styleOf` picks the look from the path, the related stars and the type of
 * the source star. When `namedIds` is set, glows and lights are left out to save work. Edges with
 * an end that isn't in `byId` are skipped.
 */
import type { GraphEdge } from '@/services/GraphApi'
import { drawCached } from './drawCached'
import type { LayoutNode } from './forces'
import type { GraphPicture } from './GraphPicture'
import { disc, FALLBACK_STAR_COLOR, glow, line, withAlpha } from './starPaints'

interface EdgeStyle {
  alpha: number
  width: number
  color: string
  glow?: string
}

/** Draws the relations as glowing lines. Lights move along them as long as no star and no path is highlighted. */
export function drawGraphEdges(picture: GraphPicture): void {
  const { brush, byId, edges, visibleIds, relatedIds, path, time } = picture
  const isSelective = !!relatedIds || !!path
  const isFull = !!picture.namedIds
  brush.lineCap = 'round'
  for (const edge of edges) {
    // `visibleIds` counts only while nothing is highlighted. Otherwise hidden stars can have edges
    // too.
    if (!isSelective && !(visibleIds.has(edge.source) && visibleIds.has(edge.target))) continue
    const [source, target] = [byId.get(edge.source), byId.get(edge.target)]
    if (!source || !target) continue
    const style = styleOf(edge, source, picture)
    if (style.glow && !isFull) {
      brush.globalAlpha = 0.6 * style.alpha
      brush.strokeStyle = style.glow
      brush.lineWidth = style.width + 3
      if (picture.isDetailed) {
        brush.shadowColor = style.color
        brush.shadowBlur = 6
      }
      line(brush, source.x, source.y, target.x, target.y)
      // Without this reset, the sharp line and whatever is drawn later would also get a shadow.
      brush.shadowBlur = 0
    }
    brush.globalAlpha = style.alpha
    brush.strokeStyle = style.color
    brush.lineWidth = style.width
    line(brush, source.x, source.y, target.x, target.y)
    if (!isSelective && !isFull) drawFlow(brush, { source, target, strength: edge.strength, time })
  }
  brush.globalAlpha = 1
}

function styleOf({ id, source, target, strength }: GraphEdge, from: LayoutNode, picture: GraphPicture): EdgeStyle {
  const { path, relatedIds, centreId, colors } = picture
  // The path comes first, so its edges stay amber even among related stars. If there is a path but
  // no `relatedIds`, the other edges keep their ordinary look.
  if (path?.edgeIds.has(id)) return { alpha: 1, width: 3, color: '#f59e0b', glow: 'rgba(245,158,11,0.3)' }
  const color = colors[from.type] ?? FALLBACK_STAR_COLOR
  if (!relatedIds)
    return { alpha: 0.5 + 0.4 * strength, width: 1.5 + 2.5 * strength, color, glow: withAlpha(color, 0.19) }
  if (source === centreId || target === centreId)
    return { alpha: 0.8, width: 2 + 2 * strength, color, glow: withAlpha(color, 0.25) }
  return { alpha: 0.05, width: 0.5, color: '#94a3b8' }
}

const FLOW_RADIUS = 3

interface Flow {
  source: LayoutNode
  target: LayoutNode
  strength: number
  time: number
}

function drawFlow(brush: CanvasRenderingContext2D, { source, target, strength, time }: Flow): void {
  const count = Math.max(1, Math.floor(4 * strength))
  // Two decimals limit the number of cached pictures: strengths from 0 to 1 give at most 31 keys.
  const bright = (0.7 + 0.3 * strength).toFixed(2)
  brush.globalAlpha = 1
  for (let k = 0; k < count; k++) {
    // The lights are evenly spaced and start again at the source after reaching the target. With a
    // strength of 0.8 there are 3 of them, moving 0.7 of the edge per second; at `time` 1 they are
    // at 0.7, 0.03 and 0.37.
    const share = (time * (0.3 + 0.5 * strength) + k / count) % 1
    const x = source.x + (target.x - source.x) * share
    const y = source.y + (target.y - source.y) * share
    drawCached(brush, `flow ${bright}`, { x, y, radius: FLOW_RADIUS }, (own, radius) => {
      // Sizes are given for a radius of 3 and scaled to the cached picture. The gradient ends at
      // 5, outside the disc, so the light still has some brightness at its rim.
      own.fillStyle = glow(own, { x: 0, y: 0, from: 0, to: (5 / FLOW_RADIUS) * radius }, [
        [0, `rgba(255,255,255,${bright})`],
        [1, 'rgba(255,255,255,0)'],
      ])
      disc(own, 0, 0, radius)
      own.fillStyle = 'rgba(255,255,255,0.9)'
      disc(own, 0, 0, (1.2 / FLOW_RADIUS) * radius)
    })
  }
}
