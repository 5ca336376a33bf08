/** The patterns of the orb. Each frame depends on the time alone, and not on the frame before. */

interface OrbDot {
  x: number
  y: number
  /** Depth: dots with a smaller `z` are farther away, and are drawn first. */
  z: number
  r: number
  /** How much the colour is darkened, from 0 (full colour) to 1 (black). */
  darkness: number
  alpha?: number
}

interface OrbLine {
  x1: number
  y1: number
  x2: number
  y2: number
  darkness: number
  alpha: number
  width: number
}

export interface OrbScene {
  dots: OrbDot[]
  lines: OrbLine[]
}

export type OrbOptions = Readonly<Record<string, number>>
type Point = readonly [x: number, y: number, z: number]
type Mode = (side: number, time: number, options: OrbOptions) => OrbScene

const { PI, sin, cos, abs, min, max, floor, round, sqrt, hypot } = Math
const TURN = 2 * PI

const fract = (x: number): number => x - floor(x)
const hash = (a: number, b: number): number => fract(43_758.5453 * sin(12.9898 * a + 78.233 * b))

function noise(x: number, y: number): number {
  const [i, j] = [floor(x), floor(y)]
  const [f, g] = [x - i, y - j]
  const [u, v] = [f * f * (3 - 2 * f), g * g * (3 - 2 * g)]
  const near = hash(i, j) * (1 - u) + hash(i + 1, j) * u
  const far = hash(i, j + 1) * (1 - u) + hash(i + 1, j + 1) * u
  return near * (1 - v) + far * v
}

function spherePoint(i: number, n: number): Point {
  const y = 1 - (2 * (i + 0.5)) / n
  const r = sqrt(1 - y * y)
  const angle = PI * (3 - sqrt(5)) * i
  return [r * cos(angle), y, r * sin(angle)]
}

const scaled = ([x, y, z]: Point, by: number): Point => [x * by, y * by, z * by]
const unit = (point: Point): Point => scaled(point, 1 / (hypot(...point) || 1))

function camera(half: number, yaw: number, pitch: number, scale = 1) {
  return ([x, y, z]: Point) => {
    const u = z * cos(yaw) - x * sin(yaw)
    return {
      x: half + (x * cos(yaw) + z * sin(yaw)) * scale,
      y: half - (y * cos(pitch) - u * sin(pitch)) * scale,
      z: y * sin(pitch) + u * cos(pitch),
    }
  }
}

/** How near a dot is: 0 at the back of the ball, 1 at its front. */
const depthShare = (depth: number, radius = 1): number => (depth / radius + 1) / 2

const radiusScale = (side: number, power: number): number => (side / 300) ** power

function* latitudeRings(rings: number, density: number): Generator<{ ring: number; point: Point }> {
  for (let ring = 0; ring <= rings; ring += 1) {
    const latitude = -PI / 2 + (ring * PI) / rings
    const count = max(1, round(abs(cos(latitude)) * density))
    for (let k = 0; k < count; k += 1) {
      const angle = (TURN * k) / count
      yield { ring, point: [cos(latitude) * cos(angle), sin(latitude), cos(latitude) * sin(angle)] }
    }
  }
}

/** A net with drifting nodes, and signals that move between them. */
const web: Mode = (side, t, o) => {
  const g = radiusScale(side, o.rsPow!)
  const see = camera(side / 2, 0.12 * t, 0.32, 0.4 * side)
  const nodes = Array.from({ length: o.nodeN! }, (_, i) => {
    const [x, y, z] = spherePoint(i, o.nodeN!)
    const drift = (a: number, b: number) => 0.6 * (noise(a, b) - 0.5)
    return unit([
      x + drift(0.31 * i + 9, 0.24 * t),
      y + drift(0.53 * i + 27, 0.21 * t),
      z + drift(0.77 * i + 55, 0.27 * t),
    ])
  })
  const seen = nodes.map(see)
  const lines: OrbLine[] = []
  nodes.forEach((one, a) => {
    for (let b = a + 1; b < nodes.length; b += 1) {
      const other = nodes[b]!
      const distance = hypot(one[0] - other[0], one[1] - other[1], one[2] - other[2])
      if (distance >= o.thr!) continue
      const [from, to] = [seen[a]!, seen[b]!]
      const alpha = (1 - distance / o.thr!) * (0.3 + 0.55 * depthShare((from.z + to.z) / 2))
      lines.push({ x1: from.x, y1: from.y, x2: to.x, y2: to.y, darkness: 0.42, alpha, width: max(0.6, o.lineW! * g) })
    }
  })
  const dots: OrbDot[] = seen.map((at, i) => {
    const q = depthShare(at.z)
    return {
      ...at,
      r: (o.nodeR! + o.nodeRDepth! * q) * (1 + 0.25 * sin(1.4 * t + 2.7 * i)) * g,
      darkness: 0.55 - 0.45 * q,
    }
  })
  for (let k = 0; k < o.signals!; k += 1) {
    const p = 0.55 * t + 7.31 * k
    const [a, b] = [hash(floor(p), 3.1 * k + 1.7), hash(floor(p), 5.7 * k + 4.2)].map((share) =>
      floor(share * o.nodeN!),
    )
    if (a === b) continue
    const [from, to] = [nodes[a!]!, nodes[b!]!]
    const between = (axis: 0 | 1 | 2) => from[axis] + (to[axis] - from[axis]) * fract(p)
    const at = see(unit([between(0), between(1), between(2)]))
    const q = depthShare(at.z)
    dots.push({ ...at, r: (1.5 * o.nodeR! + o.nodeRDepth! * q) * g, darkness: 0.05, alpha: 0.5 + 0.5 * q })
  }
  return { dots, lines }
}

interface Move {
  axis: number
  from: number
  angle: number
  /** How much of this turn of the puzzle cube is done, from 0 to 1. */
  share: number
  isActive: boolean
}

const MOVE_S = 0.42
const REST_S = 1.2

/**
 * The state of all turns of the puzzle cube at the time `t`. The turns are made one after the other, and then undone in
 * reverse order.
 */
function movesAt(t: number, count: number): Move[] {
  const moment = t % (2 * count * MOVE_S + REST_S)
  const slot = floor(moment / MOVE_S)
  const progress = 1 - (1 - min(1, (moment - MOVE_S * slot) / (MOVE_S * 0.7))) ** 3
  const isResting = moment >= 2 * count * MOVE_S
  const active = isResting ? -1 : slot < count ? slot : 2 * count - 1 - slot
  return Array.from({ length: max(0, active + 1) }, (_, n) => ({
    axis: min(2, floor(3 * hash(n, 2.3))),
    from: -1 + 0.5 * min(3, floor(4 * hash(n, 5.9))),
    angle: hash(n, 7.7) < 0.5 ? PI / 2 : -PI / 2,
    share: n < active ? 1 : slot < count ? progress : 1 - progress,
    isActive: n === active,
  }))
}

function turned([x, y, z]: Point, axis: number, angle: number): Point {
  const [c, s] = [cos(angle), sin(angle)]
  if (axis === 0) return [x, y * c - z * s, y * s + z * c]
  return axis === 1 ? [x * c + z * s, y, -x * s + z * c] : [x * c - y * s, x * s + y * c, z]
}

/** A ball that is twisted like a puzzle cube. */
const rubik: Mode = (side, t, o) => {
  const g = radiusScale(side, o.rsPow!)
  const see = camera(side / 2, 0.55 * t, 0.35 + 0.1 * sin(0.9 * t), 0.41 * side)
  const moves = movesAt(t, o.moveCount!)
  const dots = Array.from(latitudeRings(o.latRings!, o.lonDensity!), ({ point }) => {
    let place = point
    let isActive = false
    for (const move of moves) {
      const along = place[move.axis]!
      if (move.share <= 0 || along < move.from || along >= move.from + 0.5) continue
      place = turned(place, move.axis, move.angle * move.share)
      isActive ||= move.isActive
    }
    const at = see(place)
    const q = depthShare(at.z)
    return {
      ...at,
      r: (o.rBase! + o.rDepth! * q + (isActive ? o.rActive! : 0)) * g,
      darkness: o.inkFar! - o.inkSpan! * q - (isActive ? 0.14 : 0),
    }
  })
  return { dots, lines: [] }
}

/** Small dots that move on tilted rings. */
const orbits: Mode = (side, t, o) => {
  const g = radiusScale(side, o.rsPow!)
  const see = camera(side / 2, 0.12 * t, 0.3)
  const dots: OrbDot[] = []
  for (let e = 0; e < o.orbitN!; e += 1) {
    const [s, a, r] = [hash(e, 1.7), hash(e, 5.2), hash(e, 8.9)]
    const radius = 0.41 * side * (0.45 + 0.52 * s)
    const [m, v] = [TURN * s, Math.acos(2 * a - 1)]
    const normal: Point = [sin(v) * cos(m), cos(v), sin(v) * sin(m)]
    const length = max(0.000_001, hypot(normal[0], normal[1]))
    const one: Point = [-normal[1] / length, normal[0] / length, 0]
    const other: Point = [-normal[2] * one[1], normal[2] * one[0], normal[0] * one[1] - normal[1] * one[0]]
    const speed = (0.25 + 0.55 * r) * (r > 0.5 ? 1 : -1)
    const on = (angle: number) => {
      const along = (axis: 0 | 1 | 2) => radius * (one[axis] * cos(angle) + other[axis] * sin(angle))
      const at = see([along(0), along(1), along(2)])
      return { at, q: depthShare(at.z, radius) }
    }
    for (let k = 0; k < o.ghostN!; k += 1) {
      const { at, q } = on((TURN * k) / o.ghostN!)
      dots.push({ ...at, r: o.ghostR! * g, darkness: 0.72, alpha: o.ghostA! * (0.4 + 0.6 * q) })
    }
    for (let k = 0; k < o.particles!; k += 1) {
      const { at, q } = on(speed * t + (TURN * k) / o.particles! + 6 * a)
      dots.push({ ...at, r: (o.partR! + o.partRDepth! * q) * g, darkness: 0.3 - 0.22 * q })
    }
  }
  return { dots, lines: [] }
}

/** A ball with waves that run from pole to pole. */
const wave: Mode = (side, t, o) => {
  const g = radiusScale(side, o.rsPow!)
  const see = camera(side / 2, 0.18 * t, 0.38)
  const body = 0.437 * side
  const dots = Array.from(latitudeRings(o.rings!, o.lonDensity!), ({ ring, point }) => {
    const swell = 0.62 * sin(2.1 * t - 0.52 * ring) + 0.38 * sin(1.27 * t + 0.83 * ring)
    const at = see(scaled(point, body * (0.88 + 0.105 * swell)))
    const [v, q] = [max(0, swell), depthShare(at.z, body)]
    return { ...at, r: (o.rBase! + o.rDepth! * q) * (1 + 0.4 * v) * g, darkness: 0.66 - 0.56 * q - 0.1 * v }
  })
  return { dots, lines: [] }
}

/** Three strands that wind upwards around a ball. */
const braid: Mode = (side, t, o) => {
  const g = radiusScale(side, o.rsPow!)
  const see = camera(side / 2, 0.4 * t, 0.3)
  const body = 0.38 * side
  const dots: OrbDot[] = Array.from({ length: o.ghostN! }, (_, i) => {
    const at = see(scaled(spherePoint(i, o.ghostN!), body))
    return { ...at, r: 0.8 * g, darkness: 0.78, alpha: 0.1 + 0.22 * depthShare(at.z, body) }
  })
  for (let k = 0; k < 3; k += 1)
    for (let e = 0; e < o.strandN!; e += 1) {
      const phase = (TURN * k) / 3
      const height = (2 * fract(e / o.strandN! + 0.045 * t) - 1) * 0.96
      const fade = min(1, (1 - abs(height)) / 0.1)
      const angle = height * PI * o.turns! + phase
      const bulge = body * (1 + 0.075 * sin(2 * height * PI * o.turns! + 2 * phase + 0.8 * t))
      const width = sqrt(max(0, 1 - height * height)) * bulge
      const at = see([cos(angle) * width, height * bulge, sin(angle) * width])
      const q = depthShare(at.z, body)
      dots.push({
        ...at,
        r: (o.rBase! + o.rDepth! * q) * g,
        darkness: 0.55 - 0.45 * q,
        alpha: fade * (0.45 + 0.55 * q),
      })
    }
  return { dots, lines: [] }
}

export const ORB_MODES = { web, rubik, orbits, wave, braid }

/** Removes what is too faint to be seen, enforces a smallest size, and sorts the dots from back to front. */
export function finishScene({ dots, lines }: OrbScene, smallest: number): OrbScene {
  const isSeen = ({ alpha = 1 }: { alpha?: number }) => alpha >= 0.02
  return {
    dots: dots
      .filter(isSeen)
      .map((dot) => ({ ...dot, r: max(smallest, dot.r) }))
      .sort((one, other) => one.z - other.z),
    lines: lines.filter(isSeen),
  }
}
