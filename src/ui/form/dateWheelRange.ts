import { toLocalDateKey } from '@/core/text/dateTexts'

/** A calendar day; the month counts from 1. */
export interface Day {
  year: number
  month: number
  day: number
}

export interface DayRange {
  min: Day
  max: Day
}

const lengthOfMonth = (year: number, month: number): number => new Date(year, month, 0).getDate()

/** Reads a date in the format YYYY-MM-DD. Undefined if the text is invalid or the day doesn't exist. */
export function readDay(text: string): Day | undefined {
  const [year, month, day] = (/^(\d{4})-(\d{2})-(\d{2})$/.exec(text) ?? []).slice(1).map(Number)
  if (!year || !month || !day || month > 12 || day > lengthOfMonth(year, month)) return undefined
  return { year, month, day }
}

/** The day `offset` days from today, in the device's time zone. */
export function dayFromToday(offset = 0): Day {
  const date = new Date()
  date.setDate(date.getDate() + offset)
  return readDay(toLocalDateKey(date))!
}

export const readDayOrToday = (text: string): Day => readDay(text) ?? dayFromToday()

export const dayKey = ({ year, month, day }: Day): string =>
  [String(year).padStart(4, '0'), String(month).padStart(2, '0'), String(day).padStart(2, '0')].join('-')

const orderOf = ({ year, month, day }: Day): number => year * 10_000 + month * 100 + day

export const isInRange = (day: Day, { min, max }: DayRange): boolean =>
  orderOf(min) <= orderOf(day) && orderOf(day) <= orderOf(max)

/** The range of days that the wheels offer, both ends included. */
export function dateWheelRange(minDate?: string, maxDate?: string): DayRange {
  const min = minDate ? readDayOrToday(minDate) : { year: 1900, month: 1, day: 1 }
  const max = maxDate ? readDayOrToday(maxDate) : { year: new Date().getFullYear() + 10, month: 12, day: 31 }
  return orderOf(min) > orderOf(max) ? { min: max, max: min } : { min, max }
}

type Span = readonly [first: number, last: number]

const yearsOf = ({ min, max }: DayRange): Span => [min.year, max.year]

const monthsOf = ({ min, max }: DayRange, year: number): Span => [
  year === min.year ? min.month : 1,
  year === max.year ? max.month : 12,
]

function daysOf({ min, max }: DayRange, year: number, month: number): Span {
  const isMonthOf = (end: Day) => year === end.year && month === end.month
  const length = lengthOfMonth(year, month)
  return [isMonthOf(min) ? min.day : 1, isMonthOf(max) ? Math.min(length, max.day) : length]
}

const within = ([first, last]: Span, value: number): number => Math.min(last, Math.max(first, value))

/**
 * Moves a day into the range, and changes only the wheels that have to change. If the range begins on 10 March,
 * 25 February becomes 25 March, not 10 March.
 */
export function clampDay(wanted: Day, range: DayRange): Day {
  const year = within(yearsOf(range), wanted.year)
  const month = within(monthsOf(range, year), wanted.month)
  return { year, month, day: within(daysOf(range, year, month), wanted.day) }
}

const listOf = ([first, last]: Span): number[] => Array.from({ length: last - first + 1 }, (_, index) => first + index)

/** What each wheel offers while this day is chosen. */
export const wheelLists = (range: DayRange, { year, month }: Day): Record<keyof Day, number[]> => ({
  year: listOf(yearsOf(range)),
  month: listOf(monthsOf(range, year)),
  day: listOf(daysOf(range, year, month)),
})
