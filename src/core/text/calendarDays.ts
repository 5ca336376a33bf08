import { formatDateKeyLabel, toLocalDateKey, WEEKDAYS } from './dateTexts'

/**
 * Noon of a day in the format "yyyy-MM-dd". Midnight doesn't exist on every day: some countries set their clocks forward
 * at that hour.
 */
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

/** `count` days, starting with the Monday on or before `day`. */
function daysFromMonday(day: string, count: number): string[] {
  const daysSinceMonday = (toDate(day).getDay() + 6) % 7
  return Array.from({ length: count }, (_, index) => addDays(day, index - daysSinceMonday))
}

/** Monday to Sunday of the week that a day lies in. */
export const weekOf = (day: string): string[] => daysFromMonday(day, 7)

/** The six weeks that a calendar shows for a month. */
export const monthGrid = (day: string): string[] => daysFromMonday(monthOf(day).first, 42)

/** 日, 一 … 六 */
export const weekdayOf = (day: string): string => WEEKDAYS[toDate(day).getDay()]!

export const dayOfMonth = (day: string): number => Number(day.slice(8))
export const monthNumber = (day: string): number => Number(day.slice(5, 7))

/** 2026年3月, for a day or for the month alone. */
export const monthLabel = (day: string): string => `${day.slice(0, 4)}年${monthNumber(day)}月`

/** 今天 or 昨天, and an empty string for other days. */
export function nearDayName(day: string, today: string): string {
  if (day === today) return '今天'
  return day === addDays(today, -1) ? '昨天' : ''
}

/** 今天, 昨天 or 3月5日, with the year if it isn't the current one. */
export const dayName = (day: string, today: string): string => nearDayName(day, today) || formatDateKeyLabel(day, today)
