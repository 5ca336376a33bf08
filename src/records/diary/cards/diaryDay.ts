import { dayName, nearDayName, weekdayOf } from '@/core/text/calendarDays'
import { formatDateKey } from '@/core/text/dateTexts'

/**
 * The day of a diary as YYYY-MM-DD. The server stores a day as midnight UTC, so the first ten characters are the day in
 * every time zone.
 */
export const diaryDay = (date: string): string => /^\d{4}-\d{2}-\d{2}(?=$|[T\s])/.exec(date)?.[0] ?? formatDateKey(date)

type Weekdays = 'none' | 'near' | 'all'

/**
 * Returns 今天, 昨天, 3月5日 or 2025年3月5日. With "near" the weekday is added to 今天 and 昨天, with "all" to every day. If
 * `date` isn't a date but 今天, 昨天 or a text with 年, it is returned as it is.
 */
export function diaryDateLabel(date: string | null | undefined, today: string, weekdays: Weekdays = 'none'): string {
  if (!date) return '日记'
  if (date.includes('年') || date === '今天' || date === '昨天') return date
  const day = diaryDay(date)
  const label = dayName(day, today)
  if (!label) return '日记'
  const hasWeekday = weekdays === 'all' || (weekdays === 'near' && nearDayName(day, today))
  return hasWeekday ? `${label} 周${weekdayOf(day)}` : label
}

interface DatedDiary {
  date?: string | null
  time?: string | null
}

/** Returns the day and, if it is known, the time, such as 今天 周四 21:30. */
export const diaryTitle = ({ date, time }: DatedDiary, today: string, weekdays: Weekdays = 'all'): string =>
  [diaryDateLabel(date, today, weekdays), time?.trim()].filter(Boolean).join(' ')
