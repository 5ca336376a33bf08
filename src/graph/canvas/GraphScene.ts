import { clamp } from '@/core/clamp'
import type { GraphEdge, GraphNode } from '@/services/GraphApi'
import { drawGraphEdges } from './drawGraphEdges'
import { drawGraphStars } from './drawGraphStars'
import {
  computeLayoutMetrics,
  forceConfigForSpacing,
  linkStars,
  starRadius,
  stepForceLayout,
  type LayoutNode,
  type Rest,
} from './forces'
import type { GraphPicture, PathHighlight } from './GraphPicture'
import { SelectionEffects } from './SelectionEffects'
import { StarfieldBackground } from './StarfieldBackground'
import type { StarTypeColors } from './starPaints'

/** What a page passes to `GraphCanvas`. */
export interface GraphInput {
  /** The stars with their initial positions. */
  nodes: readonly LayoutNode[]
  edges: readonly GraphEdge[]
  /** Only these stars are shown; an empty set shows all. */
  filteredNodeIds?: ReadonlySet<string>
  selectedNodeId?: string | null
  searchedNodeIds?: ReadonlySet<string>
  /** Stars that aren't related to this one are dimmed. */
  focusCenterNodeId?: string
  focusRelatedNodeIds?: ReadonlySet<string>
  highlightPath?: PathHighlight
  onNodeClick?: (star: GraphNode) => void
  onNodeDoubleClick?: (star: GraphNode) => void
  onCanvasClick?: () => void
}

interface Spot {
  x: number
  y: number
}

interface Press {
  at: Spot
  last: Spot
  star?: LayoutNode
  isPanning?: boolean
  /** The second press of a double click. It calls `onNodeDoubleClick`, so its release must not call `onNodeClick`. */
  isSecond?: boolean
}

const MIN_SCALE = 0.3
const MAX_SCALE = 3
const ZOOM_PER_PIXEL = 0.001
/** If a finger moves less than this, the gesture is a tap. */
const TOUCH_SLACK = 10
export const DOUBLE_PRESS_MS = 300
/** Stars this close to the visible area are drawn too. In units of the graph. */
const MARGIN = 50
const MAX_DETAILED_STARS = 80
/** More names than this would overlap. */
const MAX_NAMED_STARS = 300
/** If there isn't enough space, the stars would push each other forever. So the layout stops after this time. */
const MAX_UNREST_MS = 60_000

const weightiest = (stars: readonly LayoutNode[]): ReadonlySet<string> =>
  new Set(
    [...stars]
      .sort((a, b) => (b.importance ?? 0) - (a.importance ?? 0))
      .slice(0, MAX_NAMED_STARS)
      .map(({ id }) => id),
  )
const distance = (a: Spot, b: Spot): number => Math.hypot(a.x - b.x, a.y - b.y)

/**
 * The graph on a canvas: the positions of its stars, the visible area, and the current gesture. Frames and gestures
 * change this object directly, so they don't rerender the page.
 */
export class GraphScene {
  private input: GraphInput = { nodes: [], edges: [] }
  private stars: LayoutNode[] = []
  private byId = new Map<string, LayoutNode>()
  private linked = linkStars([], [])
  private metrics = computeLayoutMetrics(0, 0, 0)
  private rest: Rest = { frozen: false, stillFrames: 0 }
  private restlessSince: number | undefined
  private width = 0
  private height = 0
  private offset: Spot = { x: 0, y: 0 }
  private scale = 1
  private press: Press | undefined
  private lastPress: { id: string; at: number } | undefined
  private fingers = 0
  private hoveredId: string | undefined
  private readonly background = new StarfieldBackground()
  private readonly effects = new SelectionEffects()

  /** Known stars keep their positions, whatever `input` says. Stars that are added later start in the middle. */
  show(input: GraphInput): void {
    const isFirst = !this.stars.length
    const arrivals = input.nodes.filter(({ id }) => !this.byId.has(id))
    const hasChanged = arrivals.length > 0 || input.nodes.length !== this.stars.length
    this.stars = input.nodes.map((node) => {
      const known = this.byId.get(node.id)
      if (known) return Object.assign(known, { ...node, x: known.x, y: known.y, vx: known.vx, vy: known.vy })
      return isFirst ? { ...node } : { ...node, ...this.placeOfArrival(arrivals.indexOf(node)) }
    })
    this.byId = new Map(this.stars.map((star) => [star.id, star]))
    if (hasChanged || input.edges !== this.input.edges) this.linked = linkStars(this.stars, input.edges)
    if (hasChanged) {
      this.measure()
      this.wake()
    }
    this.input = input
  }

  resize(width: number, height: number): void {
    this.width = width
    this.height = height
    this.background.resize(width, height)
    this.measure()
    this.wake()
  }

  /** Creates another random background. */
  scatter(): void {
    this.background.init(this.width, this.height)
  }

  /** New stars start on a spiral, because stars at the same point don't push each other apart. */
  private placeOfArrival(at: number): Pick<LayoutNode, 'x' | 'y' | 'vx' | 'vy'> {
    const [angle, far] = [2.4 * at, 8 * Math.sqrt(at)]
    return { x: this.width / 2 + far * Math.cos(angle), y: this.height / 2 + far * Math.sin(angle), vx: 0, vy: 0 }
  }

  private measure(): void {
    this.metrics = computeLayoutMetrics(this.stars.length, this.width, this.height)
  }

  private wake(): void {
    this.restlessSince = undefined
    this.rest = { frozen: false, stillFrames: 0 }
  }

  private isShown = ({ id }: { id: string }): boolean => {
    const { filteredNodeIds } = this.input
    return !filteredNodeIds?.size || filteredNodeIds.has(id)
  }

  /** `now` is in milliseconds. With `isStill` the stars still move to their places, but nothing else is animated. */
  draw(brush: CanvasRenderingContext2D, colors: StarTypeColors, now: number, isStill: boolean): void {
    const { width, height, stars, input, offset, scale } = this
    this.rest = stepForceLayout({
      nodes: stars,
      linked: this.linked,
      width,
      height,
      config: forceConfigForSpacing(this.metrics),
      heldId: this.press?.star?.id,
      ...this.rest,
    })
    this.restlessSince ??= now
    if (now - this.restlessSince > MAX_UNREST_MS) this.rest.frozen = true
    const [left, top] = [-offset.x / scale - MARGIN, -offset.y / scale - MARGIN]
    const [right, bottom] = [(width - offset.x) / scale + MARGIN, (height - offset.y) / scale + MARGIN]
    const isInWindow = ({ x, y }: Spot) => x >= left && x <= right && y >= top && y <= bottom
    const visible = stars.filter((star) => this.isShown(star) && isInWindow(star))
    const picture: GraphPicture = {
      brush,
      stars,
      byId: this.byId,
      edges: input.edges,
      colors,
      time: isStill ? 0 : now / 1000,
      radiusScale: this.metrics.radiusScale,
      isDetailed: stars.length <= MAX_DETAILED_STARS,
      namedIds: visible.length > MAX_NAMED_STARS ? weightiest(visible) : undefined,
      visibleIds: new Set(visible.map(({ id }) => id)),
      centreId: input.focusCenterNodeId,
      relatedIds: input.focusRelatedNodeIds?.size ? input.focusRelatedNodeIds : undefined,
      path: input.highlightPath?.nodeIds.size ? input.highlightPath : undefined,
      selectedId: input.selectedNodeId,
      searchedIds: input.searchedNodeIds,
      hoveredId: this.hoveredId,
    }
    brush.clearRect(0, 0, width, height)
    this.background.draw(brush, now, isStill)
    brush.save()
    brush.translate(offset.x, offset.y)
    brush.scale(scale, scale)
    drawGraphEdges(picture)
    drawGraphStars(picture)
    if (!isStill) this.effects.draw(picture)
    brush.restore()
  }

  /** Returns the topmost star. Stars hidden by the filter are ignored. */
  private starAt(spot: Spot): LayoutNode | undefined {
    const place = { x: (spot.x - this.offset.x) / this.scale, y: (spot.y - this.offset.y) / this.scale }
    const isHit = (star: LayoutNode) =>
      this.isShown(star) && distance(star, place) < starRadius(star, this.metrics.radiusScale)
    return [...this.stars].reverse().find(isHit)
  }

  pointerDown(spot: Spot, now: number): void {
    const star = this.starAt(spot)
    this.press = { at: spot, last: spot, star }
    if (!star) return
    const isSecond = this.lastPress?.id === star.id && now - this.lastPress.at < DOUBLE_PRESS_MS
    this.lastPress = isSecond ? undefined : { id: star.id, at: now }
    this.press.isSecond = isSecond
    if (isSecond) this.input.onNodeDoubleClick?.(star)
  }

  pointerMove(spot: Spot): void {
    const { press } = this
    if (!press) return
    const [dx, dy] = [spot.x - press.last.x, spot.y - press.last.y]
    press.last = spot
    if (press.star) {
      Object.assign(press.star, {
        x: press.star.x + dx / this.scale,
        y: press.star.y + dy / this.scale,
        vx: 0,
        vy: 0,
      })
      this.wake()
      return
    }
    press.isPanning ||= Math.abs(spot.x - press.at.x) > TOUCH_SLACK || Math.abs(spot.y - press.at.y) > TOUCH_SLACK
    if (press.isPanning) this.offset = { x: this.offset.x + dx, y: this.offset.y + dy }
  }

  hover(spot: Spot | undefined): void {
    this.hoveredId = spot && this.starAt(spot)?.id
  }

  pointerUp(spot: Spot): void {
    const { press } = this
    this.press = undefined
    if (!press || press.isSecond || distance(spot, press.at) >= TOUCH_SLACK) return
    if (press.star) this.input.onNodeClick?.(press.star)
    else this.input.onCanvasClick?.()
  }

  /** Called when a second finger or the system has taken over the gesture, so it isn't a tap. */
  cancelPress(): void {
    this.press = undefined
  }

  wheel(deltaY: number, spot: Spot): void {
    this.zoom(1 - deltaY * ZOOM_PER_PIXEL, spot)
  }

  /** Zooms by the change of the distance between two fingers. The first call only measures the distance. */
  pinch(one: Spot, other: Spot): void {
    const apart = distance(one, other)
    if (this.fingers) this.zoom(apart / this.fingers, { x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 })
    this.fingers = apart
  }

  endPinch(): void {
    this.fingers = 0
  }

  /** Zooms the graph so that the point under `spot` stays in place. */
  private zoom(factor: number, spot: Spot): void {
    const scale = clamp(this.scale * factor, MIN_SCALE, MAX_SCALE)
    const share = scale / this.scale
    this.offset = { x: spot.x - (spot.x - this.offset.x) * share, y: spot.y - (spot.y - this.offset.y) * share }
    this.scale = scale
  }
}
