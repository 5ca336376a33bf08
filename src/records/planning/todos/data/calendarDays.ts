import { toLocalDateKey } from '@/core/text/dateTexts'

/** Reckoning with days written "yyyy-MM-dd". Noon keeps clear of the hours that a change of the clocks skips. */
const toDate = (day: string): Date => new Date(`${day}T12:00:00`)

export function addDays(day: string, count: number): string {
  const date = toDate(day)
  date.setDate(date.getDate() + count)
  return toLocalDateKey(date)
}

/** The same day of another month, or that month's last day: 31 January and one month give the end of February. */
export function addMonths(day: string, count: number): string {
  const [year, month, dayOfMonth] = day.split('-').map(Number) as [number, number, number]
  const lastDay = new Date(year, month + count, 0).getDate()
  return toLocalDateKey(new Date(year, month - 1 + count, Math.min(dayOfMonth, lastDay), 12))
}

/** The first and the last day of a day's month. */
export function monthOf(day: string): { first: string; last: string } {
  const first = `${day.slice(0, 7)}-01`
  return { first, last: addDays(addMonths(first, 1), -1) }
}

/** Six weeks from the Monday on or before the first of the month. */
export function monthGrid(day: string): string[] {
  const { first } = monthOf(day)
  const daysSinceMonday = (toDate(first).getDay() + 6) % 7
  return Array.from({ length: 42 }, (_, index) => addDays(first, index - daysSinceMonday))
}

const WEEKDAYS = ['日', '一', '二', '三', '四', '五', '六']

/** 日, 一 … 六 */
export const weekdayOf = (day: string): string => WEEKDAYS[toDate(day).getDay()]!

export const dayOfMonth = (day: string): number => Number(day.slice(8))
export const monthNumber = (day: string): number => Number(day.slice(5, 7))
