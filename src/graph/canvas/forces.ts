/**
 * A force-directed layout: stars that are close push each other apart, relations pull stars together, and an ellipse
 * keeps all of them within the area.
 */
import { clamp } from '@/core/clamp'
import type { GraphEdge, GraphNode } from '@/services/GraphApi'

export interface Moving {
  id: string
  x: number
  y: number
  /** In px per frame. */
  vx: number
  vy: number
}
export type LayoutNode = GraphNode & Moving

export interface ForceConfig {
  /** Speed gained for each pixel by which two stars are closer than `minRepelDist`. */
  repulsion: number
  /** Speed gained for each pixel by which a relation is longer than `edgeTargetDist`. */
  attraction: number
  damping: number
  minRepelDist: number
  edgeTargetDist: number
  containmentStrength: number
}

const DEFAULT_FORCE_CONFIG: ForceConfig = {
  repulsion: 0.05,
  attraction: 0.012,
  damping: 0.85,
  minRepelDist: 120,
  edgeTargetDist: 96,
  containmentStrength: 1.5,
}

export interface LayoutMetrics {
  spacing: number
  radiusScale: number
}

/** The more stars share an area, the smaller are their distances and sizes. */
export function computeLayoutMetrics(count: number, width: number, height: number): LayoutMetrics {
  const area = Math.max(1, width * height)
  const spacing = clamp(0.75 * Math.sqrt((0.72 * area) / Math.max(1, count)), 34, 150)
  return { spacing, radiusScale: clamp(spacing / 96, 0.3, 1) }
}

export const forceConfigForSpacing = ({ spacing }: LayoutMetrics): ForceConfig => ({
  ...DEFAULT_FORCE_CONFIG,
  minRepelDist: 1.25 * spacing,
  edgeTargetDist: 1.1 * spacing,
})

export const starRadius = ({ importance = 0, level = 0 }: GraphNode, radiusScale = 1): number =>
  (28 + 14 * importance + 2.4 * level) * radiusScale

/** The initial positions: each type has its own cell of a grid. */
export function gridLayoutByType(nodes: readonly GraphNode[], width: number, height: number): LayoutNode[] {
  const types = [...new Set(nodes.map(({ type }) => type))]
  const groups = types.map((type) => nodes.filter((node) => node.type === type))
  const columns = Math.max(1, Math.ceil(Math.sqrt(groups.length)))
  const [cellWidth, cellHeight] = [width / columns, height / Math.max(1, Math.ceil(groups.length / columns))]
  return groups.flatMap((group, at) => {
    const across = Math.ceil(Math.sqrt(group.length))
    const down = Math.ceil(group.length / across)
    return group.map((node, place) => ({
      ...node,
      x: ((at % columns) + ((place % across) + 0.5) / across) * cellWidth,
      y: (Math.floor(at / columns) + (Math.floor(place / across) + 0.5) / down) * cellHeight,
      vx: 0,
      vy: 0,
    }))
  })
}

interface Area {
  width: number
  height: number
  config?: ForceConfig
}

/**
 * Updates the speed of one star. `linked` has one entry for each of its relations, so two relations to the same star
 * pull twice as strongly.
 */
export function applyForces(
  node: Moving,
  nodes: readonly Moving[],
  linked: readonly Moving[],
  { width, height, config = DEFAULT_FORCE_CONFIG }: Area,
): void {
  const { minRepelDist, edgeTargetDist } = config
  node.vx *= config.damping
  node.vy *= config.damping
  for (const other of nodes) {
    const dx = node.x - other.x
    const dy = node.y - other.y
    const square = dx * dx + dy * dy
    // Compares the squares of the distances. Calculating a square root for each pair of stars would take most of the
    // frame's time.
    if (square >= minRepelDist * minRepelDist || other.id === node.id) continue
    const distance = Math.sqrt(square) || 1
    const push = ((minRepelDist - distance) * config.repulsion) / distance
    node.vx += dx * push
    node.vy += dy * push
  }
  for (const other of linked) {
    const dx = other.x - node.x
    const dy = other.y - node.y
    const distance = Math.hypot(dx, dy) || 1
    if (distance <= edgeTargetDist) continue
    const pull = ((distance - edgeTargetDist) * config.attraction) / distance
    node.vx += dx * pull
    node.vy += dy * pull
  }
  const nx = (node.x - width / 2) / Math.max(1, width / 2 - MARGIN)
  const ny = (node.y - height / 2) / Math.max(1, height / 2 - MARGIN)
  const distance = Math.hypot(nx, ny)
  if (distance <= 1) return
  const push = ((distance - 1) * config.containmentStrength) / distance
  node.vx -= nx * push
  node.vy -= ny * push
}

const MARGIN = 40

function integrateNode(node: Moving, width: number, height: number): void {
  node.x = clamp(node.x + node.vx, MARGIN, Math.max(MARGIN, width - MARGIN))
  node.y = clamp(node.y + node.vy, MARGIN, Math.max(MARGIN, height - MARGIN))
}

const STILL = 0.05
const STILL_FRAMES = 60

export interface Rest {
  frozen: boolean
  /** Number of consecutive frames in which no star has moved. */
  stillFrames: number
}

interface Step extends Required<Area>, Rest {
  nodes: readonly Moving[]
  linked: LinkedStars
  /** The star that the user is dragging. */
  heldId?: string
}

/**
 * Calculates one frame of the layout. The layout is at rest when no star changes its position. The speed doesn't tell
 * this: a star that is pushed against the edge has speed, but can't move.
 */
export function stepForceLayout({ nodes, linked, heldId, frozen, stillFrames, ...area }: Step): Rest {
  if (frozen) return { frozen, stillFrames }
  let isStill = true
  const closeTo = findClose(nodes, area.config.minRepelDist)
  for (const node of nodes) {
    if (node.id === heldId) continue
    const { x, y } = node
    applyForces(node, closeTo(node), linked.get(node.id)!, area)
    integrateNode(node, area.width, area.height)
    if (Math.abs(node.x - x) >= STILL || Math.abs(node.y - y) >= STILL) isStill = false
  }
  const count = isStill ? stillFrames + 1 : 0
  return { frozen: count > STILL_FRAMES, stillFrames: count }
}

const FEW = 200

/** Returns a function that finds the stars near a star. With many stars, comparing all pairs would freeze a phone. */
function findClose(nodes: readonly Moving[], reach: number): (node: Moving) => readonly Moving[] {
  if (nodes.length <= FEW) return () => nodes
  const cells = new Map<string, Moving[]>()
  const around = new Map<string, Moving[]>()
  const cellOf = ({ x, y }: Moving) => [Math.floor(x / reach), Math.floor(y / reach)] as const
  for (const node of nodes) {
    const cell = cellOf(node).join()
    const known = cells.get(cell)
    if (known) known.push(node)
    else cells.set(cell, [node])
  }
  return (node) => {
    const [column, row] = cellOf(node)
    const cell = `${column},${row}`
    const known = around.get(cell)
    if (known) return known
    const steps = [-1, 0, 1]
    const close = steps.flatMap((dx) => steps.flatMap((dy) => cells.get(`${column + dx},${row + dy}`) ?? []))
    around.set(cell, close)
    return close
  }
}

export type LinkedStars = ReadonlyMap<string, readonly Moving[]>

/** Finds the related stars of each star, once instead of in every frame. Relations with missing stars are ignored. */
export function linkStars(
  nodes: readonly Moving[],
  edges: readonly Pick<GraphEdge, 'source' | 'target'>[],
): LinkedStars {
  const byId = new Map(nodes.map((node) => [node.id, node]))
  const linked = new Map(nodes.map(({ id }) => [id, [] as Moving[]]))
  for (const { source, target } of edges) {
    const [start, end] = [byId.get(source), byId.get(target)]
    if (!start || !end || start === end) continue
    linked.get(source)!.push(end)
    linked.get(target)!.push(start)
  }
  return linked
}
