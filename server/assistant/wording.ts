/** Common phrases of 小汐: quoted titles, days, greetings and reminders. */
import { withoutMarkdown } from '../diary/composeDay.ts'
import { dayAfter, dayText, type UserClock } from '../userClock.ts'

/** Picks one of the choices for a day. The next day gets the next one. */
export const pickForDay = <T>(day: string, choices: readonly T[]): T =>
  choices[Math.floor(Date.parse(day) / (24 * 3600_000)) % choices.length]!

const MAX_TITLE_LENGTH = 40

/** A title in quotation marks: on one line, shortened, and without markdown. */
export function quoted(title: string): string {
  const letters = Array.from(title.slice(0, 1000).replace(/\s+/g, ' ').trim())
  const cut = letters.length > MAX_TITLE_LENGTH ? `${letters.slice(0, MAX_TITLE_LENGTH).join('')}…` : letters.join('')
  return `「${withoutMarkdown(cut)}」`
}

const MAX_TITLES = 3

/** Quotes the first titles and counts them all: 「一」、「二」、「三」等 5 个. */
export function listTitles(titles: readonly string[], unit: string): string {
  const different = [...new Set(titles)]
  const first = different.slice(0, MAX_TITLES).map(quoted).join('、')
  return different.length > MAX_TITLES ? `${first}等 ${different.length} ${unit}` : first
}

export function greetingAt(time: string): string {
  const hour = Number(time.slice(0, 2))
  return hour < 5 ? '这么晚还没睡呀' : hour < 12 ? '早上好' : hour < 18 ? '下午好' : '晚上好'
}

const LATE_MS = 10 * 60_000

/**
 * The text of a reminder. If it comes late, because the computer was asleep, it names the time for which it was meant:
 * otherwise somebody might take the morning's pills in the evening.
 */
export function reminderText(what: string, clock: UserClock, due: number, now: number): string {
  if (now - due < LATE_MS) return `到时间了：${what}`
  const day = clock.day(due)
  return `${day === clock.day(now) ? '' : `${dayText(day)} `}${clock.time(due)} 的提醒，现在才送到：${what}`
}

/**
 * Names the last day instead of the number of days left. That number would be one less than on the app's pages, which
 * include the last day.
 */
export const endText = (day: string, daysLeft: number): string =>
  `${['今天', '明天', '后天'][daysLeft] ?? dayText(dayAfter(day, daysLeft))}到期`
