/** The rows of a long list that stand in the page: from `start` up to `end`, of `total`. */
export interface DrawnPart {
  start: number
  end: number
  total: number
}

/** What the rows in the page look like from where the reader is. */
export interface Surroundings {
  /** Height of the view. */
  height: number
  /** How far the rows reach beyond the view; negative where they do not fill it. */
  above: number
  below: number
  /** Rows that lie farther away than so many px. */
  countAbove: (distance: number) => number
  countBelow: (distance: number) => number
}

const FIRST = 20
/** So many rows come at a time: fifty at once would stop a moving list. */
const STEP = 4
/** In heights of the view: a row is drawn before it comes so near, and dropped when it is far. */
const NEAR = 1.5
const KEPT = 3
const FAR = 4

export const firstPart = (total: number): DrawnPart => ({ start: 0, end: Math.min(FIRST, total), total })

/** The newest rows of a conversation. */
export const lastPart = (total: number): DrawnPart => ({ start: Math.max(0, total - FIRST), end: total, total })

export function partAround(index: number, total: number): DrawnPart {
  const start = Math.max(0, Math.min(Math.floor(index) - FIRST / 2, total - FIRST))
  return { start, end: Math.min(total, start + FIRST), total }
}

/** Takes in what comes near, and leaves out what is far. */
export function nextPart({ start, end, total }: DrawnPart, around: Surroundings): DrawnPart {
  const { height, above, below, countAbove, countBelow } = around
  const part = { start, end, total }
  if (above < NEAR * height) part.start = Math.max(0, start - STEP)
  else if (above > FAR * height) part.start = start + countAbove(KEPT * height)
  if (below < NEAR * height) part.end = Math.min(total, end + STEP)
  else if (below > FAR * height) part.end = end - countBelow(KEPT * height)
  return part
}
