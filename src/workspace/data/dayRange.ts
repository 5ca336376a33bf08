import { toLocalDateKey } from '@/core/text/dateTexts'

export const localDateTimeIso = (day: string, time: string): string => new Date(`${day}T${time}:00`).toISOString()

/** A day's key, some days away; a day on which the clocks change counts as one as well. */
export function dayKeyAfter(day: string, days: number): string {
  const date = new Date(`${day}T00:00:00`)
  date.setDate(date.getDate() + days)
  return toLocalDateKey(date)
}

/** The last `count` days up to this one, from midnight to midnight. */
export const daysRange = (day: string, count: number): { from: string; to: string } => ({
  from: localDateTimeIso(dayKeyAfter(day, 1 - Math.max(1, count)), '00:00'),
  to: localDateTimeIso(dayKeyAfter(day, 1), '00:00'),
})

export const dayRange = (day: string): { from: string; to: string } => daysRange(day, 1)
