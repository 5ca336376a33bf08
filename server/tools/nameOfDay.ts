import { dayText, daysBetween } from '../userClock.ts'

const NEAR: Partial<Record<number, string>> = { [-2]: '前天', [-1]: '昨天', 0: '今天', 1: '明天', 2: '后天' }

/** 明天 · 1月4日（周一） */
export const nameOfDay = (today: string, day: string): string =>
  NEAR[daysBetween(today, day)] ?? `${dayText(day)}（周${'日一二三四五六'[new Date(day).getUTCDay()]}）`

/** 今天 · 3月5日（周四） · 2025年7月12日 */
export const dayName = (today: string, day: string): string =>
  day.slice(0, 4) === today.slice(0, 4) || Math.abs(daysBetween(today, day)) < 3
    ? nameOfDay(today, day)
    : `${day.slice(0, 4)}年${dayText(day)}`
