/** Nine dots, numbered row by row. The numbers in the order of the drawing are the secret itself. */
export interface Point {
  x: number
  y: number
}

export const GRID_SIZE = 280
const HIT_RADIUS = 34

export const DOTS: readonly Point[] = Array.from({ length: 9 }, (_, dot) => ({
  x: (((dot % 3) + 0.5) * GRID_SIZE) / 3,
  y: ((Math.floor(dot / 3) + 0.5) * GRID_SIZE) / 3,
}))

/** The dot under a finger, or -1. */
export const dotAt = ({ x, y }: Point): number =>
  DOTS.findIndex((dot) => Math.hypot(dot.x - x, dot.y - y) <= HIT_RADIUS)

/** With fewer dots a pattern is guessed in a moment. */
const FEWEST_DOTS = 4

export const isLongEnough = (pattern: string): boolean => pattern.split('-').length >= FEWEST_DOTS

export const TOO_SHORT = '至少连接 4 个点'
