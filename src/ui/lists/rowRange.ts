/** The rows of a long list that are rendered: from `start` up to, but not including, `end`, of `total`. */
export interface RowRange {
  start: number
  end: number
  total: number
}

/** The position of the rendered rows relative to the viewport. All sizes are in px. */
export interface Surroundings {
  /** Height of the viewport. */
  height: number
  /** How far the rendered rows reach beyond the viewport; negative if they don't fill it. */
  above: number
  below: number
  /** The number of rendered rows that are more than `distance` away from the viewport. */
  countAbove: (distance: number) => number
  countBelow: (distance: number) => number
}

const FIRST = 20
/** The number of rows added at a time. Fifty at once would interrupt a scroll. */
const STEP = 4
/**
 * In viewport heights. If the rendered rows reach less than NEAR beyond the viewport, rows are added. If they reach
 * more than FAR beyond it, those farther away than KEPT are removed.
 */
const NEAR = 1.5
const KEPT = 3
const FAR = 4

export const firstRange = (total: number): RowRange => ({ start: 0, end: Math.min(FIRST, total), total })

/** The newest rows of a conversation. */
export const lastRange = (total: number): RowRange => ({ start: Math.max(0, total - FIRST), end: total, total })

export function rangeAround(index: number, total: number): RowRange {
  const start = Math.max(0, Math.min(Math.floor(index) - FIRST / 2, total - FIRST))
  return { start, end: Math.min(total, start + FIRST), total }
}

/** Adds rows that come near the viewport, and removes rows that are far away. */
export function nextRange({ start, end, total }: RowRange, around: Surroundings): RowRange {
  const { height, above, below, countAbove, countBelow } = around
  const part = { start, end, total }
  if (above < NEAR * height) part.start = Math.max(0, start - STEP)
  else if (above > FAR * height) part.start = start + countAbove(KEPT * height)
  if (below < NEAR * height) part.end = Math.min(total, end + STEP)
  else if (below > FAR * height) part.end = end - countBelow(KEPT * height)
  return part
}
