import { addMonths } from '@/records/planning/todos/data/calendarDays'

/** Months are written YYYY-MM, so they compare in the order of time. */
export const monthAfter = (month: string, count: number): string => addMonths(`${month}-01`, count).slice(0, 7)

/** 2026年3月 */
export const monthLabel = (month: string): string => `${month.slice(0, 4)}年${Number(month.slice(5))}月`
