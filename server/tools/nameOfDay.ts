import { dayText, daysBetween } from '../userClock.ts'

const NEAR: Partial<Record<number, string>> = { [-2]: '前天', [-1]: '昨天', 0: '今天', 1: '明天', 2: '后天' }

/** 明天 · 1月4日（周一） */
export const nameOfDay = (today: string, day: string): string =>
  NEAR[daysBetween(today, day)] ?? `${dayText(day)}（周${'日一二三四五六'[new Date(day).getUTCDay()]}）`
