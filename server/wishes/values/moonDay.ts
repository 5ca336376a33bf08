import { dayAfter } from '../../userClock.ts'

const MOON = new Intl.DateTimeFormat('en-u-ca-chinese', { timeZone: 'UTC', month: 'numeric', day: 'numeric' })
/** Its new moon is so near to midnight that Intl begins the first month a day late or early. */
const CORRECTED: Partial<Record<number, string>> = { 2027: '2027-02-06', 2030: '2030-02-03' }

/** The day of the calendar of the moon that falls into a year of that of the sun. */
export function moonDay(year: number, month: number, date: number): string {
  const days = Array.from({ length: 366 }, (_, ahead) => dayAfter(`${year}-01-01`, ahead))
  const first = days.find((day) => MOON.format(new Date(day)) === `${month}/1`)
  return dayAfter((month === 1 && CORRECTED[year]) || first || days[0]!, date - 1)
}
