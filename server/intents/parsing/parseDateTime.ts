/** Reads the day and the time in a sentence, in the user's time zone: 下周三三点半开会 · 半小时后关火 */
import { dayAfter, daysBetween, type UserClock } from '../../userClock.ts'
import type { DateRange } from './holidays.ts'
import { parseDates } from './parseDates.ts'
import { DURATION, readDuration } from './parseDuration.ts'
import { defaultTime, normalizeTimes, parseTime } from './parseTime.ts'

export interface DateTime {
  /** YYYY-MM-DD. Undefined if the sentence has neither a day nor a time. */
  day?: string
  /** HH:mm */
  time?: string
  endTime?: string
  /** The default time for 晚上 and the like, if there is no exact time. */
  defaultTime?: string
  /** The text without the day and the time. */
  rest: string
}

/** The existing record that the sentence is about. 改到十点 then means the same day, and the same half of the day. */
interface RelatedRecord {
  date?: string
  time?: string | null
}

/**
 * Matches a time from now: 半小时后 · 过二十分钟 · 一刻钟叫我. Doesn't match 提前一刻钟叫我, which is relative to an
 * event.
 */
const LATER = [
  `${DURATION}[之以]?后`,
  `过${DURATION}`,
  `(?<![前早差\\d一二三四五六七八九十]\\s*)${DURATION}(?=[叫喊]我|提醒我)`,
]

export function parseDateTime(said: string, clock: UserClock, related: RelatedRecord = {}): DateTime {
  const [today, now] = [clock.day(), clock.time()]
  const text = normalizeTimes(said.replace(/([今明昨])([早晚])上?/g, '$1天$2上'))
  for (const form of LATER) {
    const [later = '', ...length] = new RegExp(form).exec(text) ?? []
    const { minutes } = readDuration(length)
    if (!minutes) continue
    const at = new Date(Date.parse(`${today}T${now}Z`) + minutes * 60_000).toISOString()
    return { day: at.slice(0, 10), time: at.slice(11, 16), rest: without(text, later) }
  }
  const days = parseDates(text, today)
  const day = days && dayOfPlan(days, today)
  const rest = day ? without(text, days.said) : text
  const near = day ?? related.date
  const hour = parseTime(rest, { now: !near || near === today ? now : '', before: related.time })
  if (!hour) return { day, defaultTime: defaultTime(rest), rest }
  const { time, endTime, isMidnight } = hour
  const planned = near ?? today
  // If the message names no day and the time is already over, the next such time is meant: today or tomorrow.
  const isOver = !day && `${planned} ${time}` <= `${today} ${now}`
  return {
    day: isMidnight ? dayAfter(planned, 1) : isOver ? nextDayAt(time, clock) : planned,
    time,
    endTime,
    rest: without(rest, hour.said),
  }
}

/** The day on which this time comes next: today or tomorrow. */
export const nextDayAt = (time: string, clock: UserClock): string =>
  time > clock.time() ? clock.day() : dayAfter(clock.day(), 1)

const MAX_DAYS = 31
/**
 * The day of a plan for a period such as 这周: the first day, or today if the period has already begun. Past and long
 * periods give no day, as in 去年 or 冬天的衣服.
 */
function dayOfPlan({ from, to }: DateRange, today: string): string | undefined {
  if (from === to) return from
  return to < today || daysBetween(from, to) > MAX_DAYS ? undefined : from < today ? today : from
}

/** Words that are removed together with the day or time before them: 三点左右 · 周五之前 */
const AROUND = /^(?:左右|的?时候|[之以]?前|[，,\s的])+/
function without(text: string, said: string): string {
  const at = text.indexOf(said)
  return text.slice(0, at) + text.slice(at + said.length).replace(AROUND, '')
}
