/** Converts between times of day and positions on the timeline. Times are "HH:mm"; the end of the day is "24:00". */
import { clamp } from '@/core/clamp'
import { twoDigits } from '@/core/text/twoDigits'

const DAY_MINUTES = 1440
/** The length of a grid slot. Shorter todos are shown with this length, and so are todos without an end time. */
const SLOT_MINUTES = 30
const SNAP_MINUTES = 15
/** The length of a slot that is marked by a tap. */
const TAPPED_MINUTES = 60
const SLOT_HEIGHT = 22
export const HOUR_HEIGHT = 44

export function timeToMinutes(time: string): number {
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  return hours * 60 + minutes
}

export function minutesToTime(minutes: number): string {
  return `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`
}

export const minutesToPx = (minutes: number): number => (minutes * SLOT_HEIGHT) / SLOT_MINUTES

/** Converts pixels to minutes, rounded to the grid. Half a step is rounded to the later time. */
const snap = (px: number): number => Math.round((px * SLOT_MINUTES) / SLOT_HEIGHT / SNAP_MINUTES) * SNAP_MINUTES

/** The minute of the day at a distance in pixels from the top. */
export const minuteAt = (px: number): number => clamp(snap(px), 0, DAY_MINUTES)

export interface Span {
  start: number
  end: number
}

export function spanFrom(minute: number): Span {
  const start = Math.min(minute, DAY_MINUTES - SNAP_MINUTES)
  return { start, end: Math.min(start + TAPPED_MINUTES, DAY_MINUTES) }
}

/**
 * The span between the minutes where the pointer was pressed and released, in either order. If both are the same, the
 * span is one hour long.
 */
export const spanBetween = (one: number, other: number): Span =>
  one === other ? spanFrom(one) : { start: Math.min(one, other), end: Math.max(one, other) }

export const spanOf = ({ time, endTime }: { time?: string | null; endTime?: string | null }): Span => {
  const start = timeToMinutes(time ?? '')
  return { start, end: endTime ? timeToMinutes(endTime) : start + SLOT_MINUTES }
}

export const slotOf = ({ start, end }: Span) => ({ time: minutesToTime(start), endTime: minutesToTime(end) })

/** A block is at least as high as a slot, so that its title can be read. */
export const blockStyle = ({ start, end }: Span) => ({
  top: minutesToPx(start),
  height: minutesToPx(Math.max(end - start, SLOT_MINUTES)),
})

export type DragMode = 'move' | 'start' | 'end'

/** The new span after the pointer has moved `travel` pixels down. */
export function dragSpan({ start, end }: Span, mode: DragMode, travel: number): Span {
  const delta = snap(travel)
  if (mode === 'start') return { start: clamp(start + delta, 0, end - SLOT_MINUTES), end }
  // A todo that starts at 23:45 can only end at midnight, although it is then shorter than a slot. So the limit at the
  // end of the day is applied last.
  if (mode === 'end') return { start, end: Math.min(Math.max(end + delta, start + SLOT_MINUTES), DAY_MINUTES) }
  const length = Math.max(end - start, SNAP_MINUTES)
  const from = clamp(start + delta, 0, DAY_MINUTES - length)
  return { start: from, end: from + length }
}

/**
 * The end time of a todo that starts at `time` and takes `estimatedSeconds`, but at least one grid slot. Null without
 * an estimate.
 */
export function endTimeForEstimate(time: string, estimatedSeconds?: number | null): string | null {
  if (!estimatedSeconds || estimatedSeconds <= 0) return null
  const start = timeToMinutes(time)
  const end = Math.min(start + Math.max(Math.round(estimatedSeconds / 60), SLOT_MINUTES), DAY_MINUTES)
  return end > start ? minutesToTime(end) : null
}

/** Corrects a slot that ends before it starts: it then lasts 15 minutes, but not beyond the end of the day. */
export function keepEndAfterStart(time: string, endTime: string): { time: string; endTime: string } {
  const start = timeToMinutes(time)
  if (timeToMinutes(endTime) > start) return { time, endTime }
  return { time, endTime: minutesToTime(Math.min(start + SNAP_MINUTES, DAY_MINUTES)) }
}
