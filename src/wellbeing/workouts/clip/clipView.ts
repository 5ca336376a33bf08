import { clamp } from '@/core/clamp'
import { twoDigits } from '@/core/text/twoDigits'

/** The selected part of the video, in seconds. */
export interface Range {
  start: number
  end: number
}
/** The visible part of the timeline, in seconds. */
export interface View {
  start: number
  span: number
}

const MIN_VIEW_SECONDS = 2
const MIN_CLIP_SECONDS = 1
/** The timeline scrolls if a handle comes this close to its edge. 0.15 means 15 % of the visible part. */
const EDGE = 0.15

export const shortestView = (duration: number): number => Math.min(MIN_VIEW_SECONDS, duration || MIN_VIEW_SECONDS)

const viewAt = (start: number, span: number, duration: number): View => ({
  start: clamp(start, 0, Math.max(0, duration - span)),
  span,
})

/** A view of the selection with some margin around it. */
export function focusOn({ start, end }: Range, duration: number): View {
  if (end - start < MIN_CLIP_SECONDS) return { start: 0, span: duration }
  const span = clamp((end - start) * 1.5, shortestView(duration), duration)
  return viewAt((start + end) / 2 - span / 2, span, duration)
}

/** Zooms by `factor`. The moment at `anchor` stays in place. */
export function zoomView({ start, span }: View, factor: number, anchor: number, duration: number): View {
  if (!duration || !span) return { start, span }
  const place = clamp((anchor - start) / span, 0, 1)
  const next = clamp(span / factor, shortestView(duration), duration)
  return viewAt(anchor - place * next, next, duration)
}

export function keepVisible({ start, span }: View, time: number, duration: number): View {
  if (span >= duration) return { start, span }
  const margin = span * EDGE
  if (time < start + margin) return viewAt(time - margin, span, duration)
  if (time > start + span - margin) return viewAt(time - span + margin, span, duration)
  return { start, span }
}

export const panView = ({ span }: View, start: number, duration: number): View => viewAt(start, span, duration)

/** Keeps the selection at least one second long. */
export const moveStart = ({ end }: Range, time: number): Range => ({
  start: Math.max(0, Math.min(time, end - MIN_CLIP_SECONDS)),
  end,
})
export const moveEnd = ({ start }: Range, time: number, duration: number): Range => ({
  start,
  end: Math.min(duration, Math.max(time, start + MIN_CLIP_SECONDS)),
})

export const isLongEnough = ({ start, end }: Range): boolean => end - start >= MIN_CLIP_SECONDS - 1e-6

/** 65.34 → 1:05.3 */
export function formatClipTime(seconds: number): string {
  const tenths = Number.isFinite(seconds) && seconds > 0 ? Math.round(seconds * 10) : 0
  const rest = tenths % 600
  return `${Math.floor(tenths / 600)}:${twoDigits(Math.floor(rest / 10))}.${rest % 10}`
}
