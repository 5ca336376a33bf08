/** Finds the first and the last day of a season, holiday or festival. */
import { dayAfter } from '../../userClock.ts'
import { lunarToSolar } from './lunarToSolar.ts'

export interface DateRange {
  /** The first and the last day, both included, as YYYY-MM-DD. */
  from: string
  to: string
}

const firstOf = (year: number, month: number) => new Date(Date.UTC(year, month - 1)).toISOString().slice(0, 10)

/** Month 13 is the January of the next year. */
export const monthRange = (year: number, first: number, last = first): DateRange => ({
  from: firstOf(year, first),
  to: dayAfter(firstOf(year, last + 1), -1),
})

const MONTHS: Partial<Record<string, [first: number, last: number]>> = {
  开春: [3, 3],
  春天: [3, 5],
  夏天: [6, 8],
  秋天: [9, 11],
  入冬: [11, 11],
  冬天: [12, 14],
  上半年: [1, 6],
  下半年: [7, 12],
  寒假: [1, 2],
  暑假: [7, 8],
}

type Holiday = [month: number, date: number, days?: number]
const HOLIDAYS: Partial<Record<string, Holiday>> = {
  元旦: [1, 1],
  情人节: [2, 14],
  妇女节: [3, 8],
  清明: [4, 5],
  五一: [5, 1, 5],
  劳动节: [5, 1, 5],
  六一: [6, 1],
  儿童节: [6, 1],
  高考: [6, 7, 3],
  开学: [9, 1],
  国庆: [10, 1, 7],
  双十一: [11, 11],
  圣诞: [12, 25],
}
/** Festivals of the lunar calendar. */
const LUNAR_HOLIDAYS: Partial<Record<string, Holiday>> = {
  年前: [1, 0],
  除夕: [1, 0],
  春节: [1, 1, 7],
  过年: [1, 1, 7],
  元宵: [1, 15],
  端午: [5, 5],
  七夕: [7, 7],
  中秋: [8, 15],
  重阳: [9, 9],
}

export const HOLIDAY_NAMES = Object.keys({ ...MONTHS, ...HOLIDAYS, ...LUNAR_HOLIDAYS })

export function daysOfHoliday(year: number, name: string): DateRange {
  if (MONTHS[name]) return monthRange(year, ...MONTHS[name])
  const [month, date, days = 1] = (HOLIDAYS[name] ?? LUNAR_HOLIDAYS[name])!
  const from = HOLIDAYS[name] ? dayAfter(firstOf(year, month), date - 1) : lunarToSolar(year, month, date)
  return { from, to: dayAfter(from, days - 1) }
}
