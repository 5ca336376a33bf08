import { formatDateTime } from '@/core/text/dateTexts'

/** The form keeps the time of a shot as local text to the minute: 2026-03-05T08:07, or nothing. */
export const toLocalMinuteString = (value: string | undefined): string =>
  value ? formatDateTime(value).replace(' ', 'T') : ''

export function splitShotAt(text: string): { date: string; time: string } {
  const [date = '', time = ''] = text.split('T')
  return { date: date.slice(0, 10), time: time.slice(0, 5) }
}

/** A time without a day belongs to `fallbackDate`. */
export function composeShotAt(date: string, time: string, fallbackDate: string): string {
  const day = date || (time && fallbackDate)
  return day && `${day}T${time || '00:00'}`
}
