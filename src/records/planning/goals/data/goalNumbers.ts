import { formatDateKey } from '@/core/text/dateTexts'
import type { Goal, KeyResult } from '@/services/GoalsApi'

const DAY_MS = 86_400_000

/** The date as YYYY-MM-DD. `value` is such a date already, or a timestamp, whose local date is returned. */
export const dayOf = (value: string): string => (value.length > 10 ? formatDateKey(value) : value)

/** The number of calendar days between two dates. Neither the time of day nor daylight saving time changes it. */
const daysBetween = (from: string, to: string): number =>
  Math.round((Date.parse(dayOf(to)) - Date.parse(dayOf(from))) / DAY_MS)

type Span = Pick<Goal, 'createdDate' | 'targetDate' | 'daysLeft' | 'totalDays'>

/**
 * Returns the number of days left, the total number of days, and how much of the time has passed in percent. The last
 * day still counts as a day left.
 */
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

/** Whether the goal is paused. A completed goal isn't active either, but it isn't paused. */
export const isPaused = ({ isActive, completedDate }: Pick<Goal, 'isActive' | 'completedDate'>): boolean =>
  isActive === false && !completedDate

/** The day of the last update; 今天 if it is unknown. If the server sends a text instead of a date, returns the text. */
export function updatedText(lastUpdate: string | null | undefined, today: string): string {
  if (!lastUpdate || !/^\d{4}-\d\d-\d\d/.test(lastUpdate)) return lastUpdate || '今天'
  const day = dayOf(lastUpdate)
  return day === today ? '今天' : day
}
