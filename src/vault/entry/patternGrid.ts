export interface Point {
  x: number
  y: number
}

export const GRID_SIZE = 280
const HIT_RADIUS = 34

/**
 * The nine dots of the pattern lock, row by row. Their numbers, in the order in which the user connects them, are the
 * secret.
 */
export const DOTS: readonly Point[] = Array.from({ length: 9 }, (_, dot) => ({
  x: (((dot % 3) + 0.5) * GRID_SIZE) / 3,
  y: ((Math.floor(dot / 3) + 0.5) * GRID_SIZE) / 3,
}))

/** Returns the number of the dot under the finger, or -1. */
export const dotAt = ({ x, y }: Point): number =>
  DOTS.findIndex((dot) => Math.hypot(dot.x - x, dot.y - y) <= HIT_RADIUS)

/** Shorter patterns are too easy to guess. */
const MIN_DOTS = 4

export const isLongEnough = (pattern: string): boolean => pattern.split('-').length >= MIN_DOTS

export const TOO_SHORT = '至少连接 4 个点'
