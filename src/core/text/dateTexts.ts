import { twoDigits } from '@/core/text/twoDigits'

export type DateLike = Date | number | string

const DAY_MS = 86_400_000
const DATE_KEY = /^(\d{4})-(\d{2})-(\d{2})$/

export const WEEKDAYS = ['日', '一', '二', '三', '四', '五', '六']

const yearText = (date: Date): string => `${date.getFullYear()}年`
const monthDayText = (date: Date): string => `${date.getMonth() + 1}月${date.getDate()}日`
const clockText = (date: Date): string => `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
const dateKey = (date: Date): string =>
  `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`

/**
 * A date without a time is midnight in the device's time zone. JavaScript would read it as midnight in UTC, which is
 * the day before in America.
 */
const toDate = (value: DateLike): Date =>
  new Date(typeof value === 'string' && DATE_KEY.test(value) ? `${value}T00:00:00` : value)

/** Creates a function that formats dates in the device's time zone. For an invalid date it returns an empty string. */
const formatter =
  <Rest extends unknown[]>(write: (date: Date, ...rest: Rest) => string) =>
  (value: DateLike, ...rest: Rest): string => {
    const date = toDate(value)
    return Number.isNaN(date.getTime()) ? '' : write(date, ...rest)
  }

/** 2026-03-05 */
export const formatDateKey = formatter(dateKey)
export const toLocalDateKey = (date: Date = new Date()): string => formatDateKey(date)

/** 2026-03-05 09:07 */
export const formatDateTime = formatter((date) => `${dateKey(date)} ${clockText(date)}`)
export const formatDateTimeWithSeconds = formatter(
  (date) => `${dateKey(date)} ${clockText(date)}:${twoDigits(date.getSeconds())}`,
)

/** 09:07 */
export const formatClockTime = formatter(clockText)
export const formatClockTimeWithSeconds = formatter((date) => `${clockText(date)}:${twoDigits(date.getSeconds())}`)

/** 3月5日 */
export const formatMonthDay = formatter(monthDayText)

/** 3月5日 09:07 */
export const formatMonthDayTime = formatter((date) => `${monthDayText(date)} ${clockText(date)}`)

// The following texts depend on the current day, which is a parameter. Components pass the result of `useToday`. If
// these functions read the clock themselves, the React Compiler would cache their first result, and yesterday would
// stay "今天".

/** 今天 09:07, otherwise 3月5日 09:07 */
export const formatTodayOrDateTime = formatter(
  (date, today: string) => `${dateKey(date) === today ? '今天' : monthDayText(date)} ${clockText(date)}`,
)

/** 今天 周四 or 3月5日 周四, with the year if it isn't the current one. */
export const formatDayHeading = formatter((date, today: string) => {
  const weekday = `周${WEEKDAYS[date.getDay()]}`
  if (dateKey(date) === today) return `今天 ${weekday}`
  const isThisYear = date.getFullYear() === toDate(today).getFullYear()
  return `${isThisYear ? '' : yearText(date)}${monthDayText(date)} ${weekday}`
})

/** 09:07 for today, 昨天 for yesterday, otherwise 03-05 */
export const formatRelativeDayShort = formatter((date, today: string) => {
  // Rounded, because a day on which the clocks change has 23 or 25 hours.
  const daysAgo = Math.round((toDate(today).getTime() - new Date(date).setHours(0, 0, 0, 0)) / DAY_MS)
  if (daysAgo === 0) return clockText(date)
  return daysAgo === 1 ? '昨天' : `${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
})

/** 3月5日 for a day of this year, otherwise 2025年3月5日. */
export function formatDateKeyLabel(key: string, today: string): string {
  const label = formatFullDateLabel(key.trim())
  const year = `${today.slice(0, 4)}年`
  return label.startsWith(year) ? label.slice(year.length) : label
}

/** 2026年3月5日 */
export function formatFullDateLabel(key: string): string {
  const [, year, month, day] = DATE_KEY.exec(key) ?? []
  return year ? `${Number(year)}年${Number(month)}月${Number(day)}日` : ''
}

const wholeSeconds = (seconds: number, round: (value: number) => number): number =>
  Number.isFinite(seconds) ? Math.max(0, round(seconds)) : 0

/** 75:00 for an hour and a quarter. */
export function formatDurationClock(seconds: number): string {
  const whole = wholeSeconds(seconds, Math.floor)
  return `${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`
}

/** 42 秒, 3 分 0 秒, 1 小时 5 分 */
export function formatDurationText(seconds: number): string {
  const whole = wholeSeconds(seconds, Math.round)
  if (whole < 60) return `${whole} 秒`
  const minutes = Math.floor(whole / 60)
  if (minutes < 60) return `${minutes} 分 ${whole % 60} 秒`
  const hours = `${Math.floor(minutes / 60)} 小时`
  return minutes % 60 ? `${hours} ${minutes % 60} 分` : hours
}

/** 42″ below a minute, otherwise 1:05. A dash if there is no duration. */
export function formatSecondsCompact(seconds: number): string {
  const whole = Math.ceil(seconds)
  if (!Number.isFinite(whole) || whole <= 0) return '—'
  return whole < 60 ? `${whole}″` : formatDurationClock(seconds)
}

/** Older messages carry only a clock time such as "09:07", which means today. */
export function messageTimestampToDate(message: { createdAt?: DateLike | null; timestamp?: string | null }): Date {
  if (message.createdAt) return toDate(message.createdAt)
  const timestamp = message.timestamp ?? ''
  if (/[T-]/.test(timestamp)) return toDate(timestamp)
  const [hours, minutes] = timestamp.split(':').map((part) => Number.parseInt(part, 10))
  const now = new Date()
  if (hours === undefined || minutes === undefined || Number.isNaN(hours + minutes)) return now
  now.setHours(hours, minutes, 0, 0)
  return now
}
