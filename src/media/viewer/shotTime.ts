import { formatDateTime } from '@/core/text/dateTexts'

/** Formats a time for the form: local time to the minute, such as 2026-03-05T08:07, or an empty string. */
export const toLocalMinuteString = (value: string | undefined): string =>
  value ? formatDateTime(value).replace(' ', 'T') : ''

export function splitShotAt(text: string): { date: string; time: string } {
  const [date = '', time = ''] = text.split('T')
  return { date: date.slice(0, 10), time: time.slice(0, 5) }
}

/** Joins the date and the time of the form. If only the time is given, the date is `fallbackDate`. */
export function composeShotAt(date: string, time: string, fallbackDate: string): string {
  const day = date || (time && fallbackDate)
  return day && `${day}T${time || '00:00'}`
}
