import { dayAfter } from '../../userClock.ts'

const LUNAR_DATE = new Intl.DateTimeFormat('en-u-ca-chinese', { timeZone: 'UTC', month: 'numeric', day: 'numeric' })
/**
 * The first day of the lunar year, for years in which `Intl` is wrong by a day because the new moon is close to
 * midnight.
 */
const CORRECTED_NEW_YEARS: Partial<Record<number, string>> = { 2027: '2027-02-06', 2030: '2030-02-03' }

/** Converts a date of the Chinese lunar calendar to the matching day of the given solar year. */
export function lunarToSolar(year: number, month: number, date: number): string {
  const days = Array.from({ length: 366 }, (_, ahead) => dayAfter(`${year}-01-01`, ahead))
  const first = days.find((day) => LUNAR_DATE.format(new Date(day)) === `${month}/1`)
  return dayAfter((month === 1 && CORRECTED_NEW_YEARS[year]) || first || days[0]!, date - 1)
}
