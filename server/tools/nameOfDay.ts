import { dayText, daysBetween, weekdayOf } from '../userClock.ts'

const NEAR: Partial<Record<number, string>> = { [-2]: '前天', [-1]: '昨天', 0: '今天', 1: '明天', 2: '后天' }

/** For example 1月4日（周一）. */
export const dateOf = (day: string): string => `${dayText(day)}（${weekdayOf(day)}）`

/** For example 明天 or 1月4日（周一）. */
export const nameOfDay = (today: string, day: string): string => NEAR[daysBetween(today, day)] ?? dateOf(day)

/** For example 今天, 3月5日（周四） or 2025年7月12日. */
export const nameWithYear = (today: string, day: string): string =>
  day.slice(0, 4) === today.slice(0, 4) || Math.abs(daysBetween(today, day)) < 3
    ? nameOfDay(today, day)
    : `${day.slice(0, 4)}年${dayText(day)}`
