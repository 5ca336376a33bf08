/** Days and times in the user's time zone. */
import { oneRecordPerUser } from './storage/oneRecordPerUser.ts'
import type { World } from './World.ts'

/** The time zone that the app reported last. Until then, the time zone of this computer. */
function zoneOf(world: World, userId: string): string {
  const { timeZone } = oneRecordPerUser<{ timeZone?: string }>(world, 'assistantSettings', {}).read(userId)
  return timeZone && isZone(timeZone) ? timeZone : OWN_ZONE
}

const OWN_ZONE = Intl.DateTimeFormat().resolvedOptions().timeZone

function isZone(timeZone: string): boolean {
  try {
    return !!formatOf(timeZone)
  } catch {
    return false
  }
}

const formats = new Map<string, Intl.DateTimeFormat>()
/**
 * The size of the cache, enough for all time zones. It is limited because the name of a time zone can be written in
 * many ways, such as in lower case. With these, a client could fill the memory.
 */
const MAX_FORMATS = 500

/**
 * Cached, because creating a format takes a hundred times as long as using it, and some clocks are read every second.
 */
function formatOf(timeZone: string): Intl.DateTimeFormat {
  const format =
    formats.get(timeZone) ?? new Intl.DateTimeFormat('sv', { timeZone, dateStyle: 'short', timeStyle: 'medium' })
  if (formats.size >= MAX_FORMATS) formats.clear()
  formats.set(timeZone, format)
  return format
}

export interface UserClock {
  /** The date (YYYY-MM-DD) of a moment, or today's date without an argument. */
  day: (moment?: Date | number | string) => string
  /** The time (HH:mm) of a moment, or the present time without an argument. */
  time: (moment?: Date | number | string) => string
  /** The moment at which the user's clock shows this day and time. */
  at: (day: string, time: string) => number
}

export function userClock(world: World, userId: string): UserClock {
  const format = formatOf(zoneOf(world, userId))
  const shown = (moment: Date | number | string) => format.format(new Date(moment))
  return {
    day: (moment = Date.now()) => shown(moment).slice(0, 10),
    time: (moment = Date.now()) => shown(moment).slice(11, 16),
    at(day, time) {
      const wanted = Date.parse(`${day}T${time}:00Z`)
      const offsetAt = (moment: number) => Date.parse(`${shown(moment).replace(' ', 'T')}Z`) - moment
      // The time zone's offset is read twice: close to a daylight saving change, the first result may be wrong.
      return wanted - offsetAt(wanted - offsetAt(wanted))
    },
  }
}

/** Converts a stored date or timestamp to a date in the user's time zone. */
export const dayOf = (clock: UserClock, value: string | null | undefined): string | undefined => {
  if (!value || Number.isNaN(Date.parse(value))) return undefined
  return value.length > 10 ? clock.day(value) : value
}

/** The day `days` later, as YYYY-MM-DD. */
export const dayAfter = (day: string, days: number): string =>
  new Date(Date.parse(`${day}T00:00:00Z`) + days * 24 * 3600_000).toISOString().slice(0, 10)

export const daysBetween = (from: string, to: string): number =>
  Math.round((Date.parse(to) - Date.parse(from)) / (24 * 3600_000))

export const mondayOf = (day: string): string => dayAfter(day, -((new Date(day).getUTCDay() + 6) % 7))

/** The weekday, such as 周四. */
export const weekdayOf = (day: string): string => `周${'日一二三四五六'[new Date(day).getUTCDay()]}`

/** The date and weekday for a prompt, because models often get the weekday wrong. */
export function todayPrompt(world: World, userId: string): string {
  const today = userClock(world, userId).day()
  return `今天是 ${today}，${weekdayOf(today)}。`
}

/** The date without its year, such as 3月5日. */
export const dayText = (day: string): string => `${Number(day.slice(5, 7))}月${Number(day.slice(8, 10))}日`
