/**
 * The sky with its six domains, 800 × 450 units. The initial position of a star depends only on its id and its type, so
 * the same graph gives the same sky on every device.
 */
import { clamp } from '@/core/clamp'
import type { GraphEdge, GraphNode } from '@/services/GraphApi'
import { applyForces, linkStars } from '../canvas/forces'
import { starDomainForNodeType } from '../stars/starLabels'

export const SKY = { width: 800, height: 450 }

export interface Point {
  x: number
  y: number
}

export interface StarDomain extends Point {
  name: string
  /** Part of the names of the domain's CSS variables, such as "tech" in `--domain-tech`. */
  tone: string
  tilt: number
}

export const STAR_DOMAINS: readonly StarDomain[] = [
  { name: '技术', x: 151, y: 139, tone: 'tech', tilt: -28 },
  { name: '生活', x: 424, y: 93, tone: 'life', tilt: 16 },
  { name: '关系', x: 669, y: 164, tone: 'relation', tilt: 42 },
  { name: '健康', x: 599, y: 340, tone: 'health', tilt: -32 },
  { name: '兴趣', x: 386, y: 281, tone: 'interest', tilt: 21 },
  { name: '思维', x: 133, y: 328, tone: 'mind', tilt: -14 },
]

export const domainNamed = (name: string): StarDomain => STAR_DOMAINS.find((domain) => domain.name === name)!

export interface SkyStar extends GraphNode, Point {
  /** Number of stars that it is related to. */
  connections: number
  domain: string
  light: number
  vx: number
  vy: number
}

export interface Sky {
  stars: SkyStar[]
  edges: GraphEdge[]
}

/** The corners of a five-pointed star. */
export const STAR_CORNERS: readonly Point[] = Array.from({ length: 10 }, (_, at) => {
  const [far, angle] = [at % 2 ? 6.2 : 12.4, (at * Math.PI) / 5 - Math.PI / 2]
  return { x: far * Math.cos(angle), y: far * Math.sin(angle) }
})

function hashStarId(id: string): number {
  let hash = 2166136261
  for (let at = 0; at < id.length; at++) hash = Math.imul(hash ^ id.charCodeAt(at), 16777619)
  return hash >>> 0
}

export const fraction = (value: number): number => value - Math.floor(value)

const skyNoise = (seed: number, k: number): number => fraction(43758.5453 * Math.sin(0.063 * seed + 19.137 * k))

/**
 * Sorts as in English on every device. With the device's language, the order of the stars and so the sky would differ
 * between devices.
 */
const { compare: compareIds } = new Intl.Collator('en')

export function buildStarSky(nodes: readonly GraphNode[], edges: readonly GraphEdge[]): Sky {
  const neighbours = new Map(nodes.map(({ id }) => [id, new Set<string>()]))
  const pairs = new Map<string, GraphEdge>()
  for (const edge of edges) {
    const { source, target } = edge
    if (source === target || !neighbours.has(source) || !neighbours.has(target)) continue
    neighbours.get(source)!.add(target)
    neighbours.get(target)!.add(source)
    pairs.set(JSON.stringify([source, target].sort()), edge)
  }
  const stars = [...nodes]
    .sort((a, b) => compareIds(a.id, b.id))
    .map((node): SkyStar => {
      const connections = neighbours.get(node.id)!.size
      const domain = domainNamed(starDomainForNodeType(node.type))
      const seed = hashStarId(node.id)
      const angle = 2 * Math.PI * skyNoise(seed, 0)
      const distance = Math.sqrt(skyNoise(seed, 1))
      return {
        ...node,
        connections,
        domain: domain.name,
        light: 0.28 + (0.72 * connections) / (connections + 4),
        x: domain.x + Math.cos(angle) * distance * 73,
        y: domain.y + Math.sin(angle) * distance * 50,
        vx: 0,
        vy: 0,
      }
    })
  return { stars, edges: [...pairs.values()] }
}

/** The square of the distance. Calculating a square root for each pair of stars would take too long. */
const squareBetween = (one: Point, other: Point): number => (one.x - other.x) ** 2 + (one.y - other.y) ** 2

/**
 * Returns the distance from `star` to the nearest of `others`, but at most `maxDistance`. As soon as one of them is
 * closer than `tooNear`, the rest isn't checked.
 */
function nearestDistance(star: Point, others: readonly Point[], maxDistance: number, tooNear: number): number {
  const end = tooNear > 0 ? tooNear * tooNear : 0
  let least = maxDistance * maxDistance
  for (const other of others) {
    least = Math.min(least, squareBetween(star, other))
    if (least <= end) break
  }
  return Math.sqrt(least)
}

/**
 * Returns the distance from each star to its nearest neighbour. Comparing all pairs would take too long, so the stars
 * are sorted by x, and only those that might be nearer are compared.
 */
export function nearestDistances<Star extends Point>(stars: readonly Star[]): Map<Star, number> {
  const row = [...stars].sort((one, other) => one.x - other.x)
  return new Map(
    row.map((star, at) => {
      let least = Infinity
      for (const step of [-1, 1])
        for (let next = at + step; ; next += step) {
          const other = row[next]
          if (!other || (other.x - star.x) ** 2 >= least) break
          least = Math.min(least, squareBetween(star, other))
        }
      return [star, Math.sqrt(least)]
    }),
  )
}

const CANDIDATES = 18
const ENOUGH_SPACE = 42

interface Place {
  centre: Point
  half: Point
  /** Stars that are already placed. */
  avoid?: readonly SkyStar[]
}

/**
 * Places the stars in two groups around the centre, the larger one on the left. Stars with many relations are placed
 * first.
 */
function arrangeDomainStars(stars: readonly SkyStar[], { centre, half, avoid = [] }: Place): SkyStar[] {
  const placed: SkyStar[] = []
  const order = [...stars].sort((a, b) => b.connections - a.connections || compareIds(a.id, b.id))
  for (const star of order) {
    const seed = hashStarId(star.id)
    let best: Point = { x: centre.x, y: centre.y }
    let bestScore = -Infinity
    for (let k = 0; k < CANDIDATES; k++) {
      const angle = 2 * Math.PI * skyNoise(seed, 3 * k)
      const distance = Math.sqrt(skyNoise(seed, 3 * k + 1))
      const isLeft = skyNoise(seed, 3 * k + 2) < 0.62
      const u = distance * Math.cos(angle) * (isLeft ? 0.76 : 0.62) + (isLeft ? -0.22 : 0.22)
      const v = distance * Math.sin(angle) * (isLeft ? 0.77 : 0.59) + 0.21 * u
      const candidate = { x: centre.x + u * half.x, y: centre.y + v * half.y }
      const detour = 8 * (Math.abs(u) + Math.abs(v))
      const tooNear = bestScore + detour
      const free = nearestDistance(candidate, placed, ENOUGH_SPACE, tooNear)
      const score = nearestDistance(candidate, avoid, free, tooNear) - detour
      if (score <= bestScore) continue
      best = candidate
      bestScore = score
    }
    placed.push({ ...star, ...best })
  }
  return placed
}

/** A selected star and its position. The star must stay there when the others are arranged again. */
export interface Selection extends Point {
  id: string
}

/** Returns the visible part of the sky: all of it, one domain, or a star with its related ones. */
export function focusStarSky(sky: Sky, domain: string | undefined, selection: Selection | undefined): Sky {
  if (!domain) return sky
  const centre = domainNamed(domain)
  const placed = arrangeDomainStars(
    sky.stars.filter((star) => star.domain === domain),
    { centre, half: { x: 128, y: 66 } },
  )
  const selected = selection && sky.stars.find(({ id }) => id === selection.id)
  if (!selected) return { stars: placed.reverse(), edges: [] }

  const edges = sky.edges.filter(({ source, target }) => source === selected.id || target === selected.id)
  const linked = new Set(edges.flatMap(({ source, target }) => [source, target]))
  const kept = selected.domain === domain ? [] : [{ ...selected, x: selection.x, y: selection.y }]
  const outsiders = sky.stars.filter((star) => star.domain !== domain && linked.has(star.id) && star !== selected)
  const ring = arrangeDomainStars(outsiders, { centre, half: { x: 139, y: 74 }, avoid: [...placed, ...kept] })
  return { stars: [...placed.reverse(), ...ring, ...kept], edges }
}

const RELAXING = {
  repulsion: 0.025,
  attraction: 0.0012,
  damping: 0.8,
  minRepelDist: 24,
  edgeTargetDist: 38,
  containmentStrength: 1.5,
}
const MAX_MOVE = 0.7
const SETTLED_SPEED = 0.03

/** Moves the stars of the overview by one step towards their final positions. Returns true when all are at rest. */
export function relaxSky({ stars, edges }: Sky): boolean {
  for (const { name } of STAR_DOMAINS) {
    const members = stars.filter((star) => star.domain === name)
    const linked = linkStars(members, edges)
    for (const star of members) applyForces(star, members, linked.get(star.id)!, { ...SKY, config: RELAXING })
  }
  let isSettled = true
  for (const star of stars) {
    const centre = domainNamed(star.domain)
    star.vx += (centre.x - star.x) * 0.0008
    star.vy += (centre.y - star.y) * 0.0008
    const speed = Math.hypot(star.vx, star.vy)
    const share = speed > MAX_MOVE ? MAX_MOVE / speed : 1
    star.x = clamp(star.x + star.vx * share, 35, SKY.width - 35)
    star.y = clamp(star.y + star.vy * share, 35, SKY.height - 35)
    if (speed >= SETTLED_SPEED) isSettled = false
  }
  return isSettled
}

const LABEL_LETTERS = 9
/** Shortens a name so that it fits on a label. */
export const shortName = (name: string): string =>
  name.length > LABEL_LETTERS ? `${name.slice(0, LABEL_LETTERS - 1)}…` : name

/** Returns the stars whose names fit: the selected one first, then those with the most relations. */
export function pickStarLabels(
  shown: readonly SkyStar[],
  edges: readonly GraphEdge[],
  selectedId?: string,
): Set<string> {
  const linked = new Set(edges.flatMap(({ source, target }) => [source, target]))
  const candidates = selectedId ? shown.filter(({ id }) => id === selectedId || linked.has(id)) : [...shown]
  const most = candidates.length > 12 ? 4 : 6
  const isSelected = ({ id }: SkyStar) => Number(id === selectedId)
  const lettersOf = ({ name }: SkyStar) => Math.min(name.length, LABEL_LETTERS)
  const picked: SkyStar[] = []
  for (const star of candidates.sort((a, b) => isSelected(b) - isSelected(a) || b.connections - a.connections)) {
    if (picked.length === most) break
    const hasRoom = picked.every(
      (other) =>
        Math.abs(other.y - star.y) > 20 || Math.abs(other.x - star.x) > 5 * (lettersOf(star) + lettersOf(other)) + 8,
    )
    if (hasRoom) picked.push(star)
  }
  return new Set(picked.map(({ id }) => id))
}
