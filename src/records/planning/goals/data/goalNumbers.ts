import { formatDateKey } from '@/core/text/dateTexts'
import type { Goal, KeyResult } from '@/services/GoalsApi'

const DAY_MS = 86_400_000

/** YYYY-MM-DD of a day, or of an instant as it is here. */
export const dayOf = (value: string): string => (value.length > 10 ? formatDateKey(value) : value)

/** Days are compared as such: an hour of the clock, or of its changes, never makes one more or less. */
const daysBetween = (from: string, to: string): number =>
  Math.round((Date.parse(dayOf(to)) - Date.parse(dayOf(from))) / DAY_MS)

type Span = Pick<Goal, 'createdDate' | 'targetDate' | 'daysLeft' | 'totalDays'>

/** How a goal stands in its time on a day. The last day still counts as one. */
export function goalTime({ createdDate, targetDate, daysLeft, totalDays }: Span, today: string) {
  const span = createdDate && targetDate ? daysBetween(createdDate, targetDate) : undefined
  const passed = createdDate ? daysBetween(createdDate, today) : 0
  const timeProgress = span === undefined ? 0 : span <= 0 ? 100 : Math.round((passed / span) * 100)
  return {
    daysLeft: targetDate ? Math.max(0, daysBetween(today, targetDate) + 1) : (daysLeft ?? 0),
    totalDays: span === undefined ? (totalDays ?? 0) : Math.max(1, span + 1),
    timeProgress: Math.min(100, Math.max(0, timeProgress)),
  }
}

export function progressOf(keyResults: readonly Pick<KeyResult, 'completed'>[] = []): number {
  const done = keyResults.filter(({ completed }) => completed).length
  return keyResults.length ? Math.round((done / keyResults.length) * 100) : 0
}

export const goalProgress = ({ progress, keyResults }: Pick<Goal, 'progress' | 'keyResults'>): number =>
  progress ?? progressOf(keyResults)

/** Stopped for now, which a completed goal is not. */
export const isPaused = ({ isActive, completedDate }: Pick<Goal, 'isActive' | 'completedDate'>): boolean =>
  isActive === false && !completedDate

/** 今天, or a day, or whatever words the server has for it. */
export function updatedText(lastUpdate: string | null | undefined, today: string): string {
  if (!lastUpdate || !/^\d{4}-\d\d-\d\d/.test(lastUpdate)) return lastUpdate || '今天'
  const day = dayOf(lastUpdate)
  return day === today ? '今天' : day
}
