/** Sizes of the date scrubber's thumb, in px. */
export const THUMB = { idle: { width: 24, height: 52 }, dragged: { width: 28, height: 64 } }

const MARGIN = 8

/** How far a list is scrolled, from 0 to 1. */
export function ratioOf({ scrollTop, scrollHeight, clientHeight }: HTMLElement): number {
  const most = scrollHeight - clientHeight
  return most > 0 ? Math.min(1, Math.max(0, scrollTop / most)) : 0
}

export const travelOf = (boxHeight: number, thumbHeight: number): number =>
  Math.max(1, boxHeight - thumbHeight - 2 * MARGIN)

export const thumbTop = (ratio: number, boxHeight: number, thumbHeight: number): number =>
  MARGIN + ratio * Math.max(0, boxHeight - thumbHeight - 2 * MARGIN)

export const groupAt = (ratio: number, count: number): number => Math.round(ratio * (count - 1))
