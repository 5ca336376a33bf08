/** The segments of the memory page "/notes" and of the star map "/profile/graph", chosen by the query's "seg". */
export const MEMORY_SEGMENTS = ['timeline', 'diary', 'assets', 'finance', 'ai-memory'] as const
export type MemorySegment = (typeof MEMORY_SEGMENTS)[number]
export const DEFAULT_MEMORY_SEGMENT: MemorySegment = 'timeline'
export const MEMORY_SEGMENT_LABELS: Record<MemorySegment, string> = {
  timeline: '随记',
  diary: '日记',
  assets: '网盘',
  finance: '记账',
  'ai-memory': '长期记忆',
}

/**
 * With `explicit`, the URL also names the default segment. Otherwise the page would open the segment that was used
 * last.
 */
export const memorySegmentHref = (segment: MemorySegment, { explicit = false } = {}): string =>
  segment === DEFAULT_MEMORY_SEGMENT && !explicit ? '/notes' : `/notes?seg=${segment}`

/** Opens the jottings with the composer. */
export const NOTES_COMPOSE_HREF = `${memorySegmentHref('timeline', { explicit: true })}&compose=1`

export const isMemorySegment = (value: unknown): value is MemorySegment =>
  (MEMORY_SEGMENTS as readonly unknown[]).includes(value)

export const STAR_SEGMENTS = ['domain', 'track', 'insight'] as const
export type StarSegment = (typeof STAR_SEGMENTS)[number]
export const DEFAULT_STAR_SEGMENT: StarSegment = 'domain'
export const STAR_SEGMENT_LABELS: Record<StarSegment, string> = { domain: '星域', track: '星轨', insight: '洞察' }

export const starSegmentHref = (segment: StarSegment): string =>
  segment === DEFAULT_STAR_SEGMENT ? '/profile/graph' : `/profile/graph?seg=${segment}`

export const isStarSegment = (value: unknown): value is StarSegment =>
  (STAR_SEGMENTS as readonly unknown[]).includes(value)

/** `tab` is the name that the parameter had in URLs of earlier releases. */
export function resolveStarSegment(segment: string | null | undefined, tab?: string | null): StarSegment {
  if (isStarSegment(segment)) return segment
  return tab === 'milestone' || tab === 'track' ? 'track' : DEFAULT_STAR_SEGMENT
}
