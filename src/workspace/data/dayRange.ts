import { addDays } from '@/core/text/calendarDays'

export const localDateTimeIso = (day: string, time: string): string => new Date(`${day}T${time}:00`).toISOString()

/** The last `count` days including `day`, from midnight to midnight in local time. */
export const daysRange = (day: string, count: number): { from: string; to: string } => ({
  from: localDateTimeIso(addDays(day, 1 - Math.max(1, count)), '00:00'),
  to: localDateTimeIso(addDays(day, 1), '00:00'),
})

export const dayRange = (day: string): { from: string; to: string } => daysRange(day, 1)
