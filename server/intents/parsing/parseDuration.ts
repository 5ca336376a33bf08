/**
 * Reads durations: how long something takes (一个半小时 · 25 分钟), and how long in advance a reminder comes (提前两天).
 */
import { dayAfter } from '../../userClock.ts'
import { NUMBER, parseNumber } from './parseNumber.ts'

interface Duration {
  months: number
  days: number
  minutes: number
}

const MINUTES: Partial<Record<string, number>> = { 分钟: 1, 刻钟: 15, 小时: 60, 钟头: 60 }
const DAYS: Partial<Record<string, number>> = { 天: 1, 周: 7, 星期: 7, 礼拜: 7 }
const MONTHS: Partial<Record<string, number>> = { 月: 1, 年: 12 }

/** Matches a duration, whose groups are read by `readDuration`: 三个月 (three months), but not 三月 (March). */
export const DURATION = `\\s*(半|俩|${NUMBER})\\s*个?(半)?(分钟|刻钟|小时|钟头|天|周|星期|礼拜|(?<=个半?|俩)月|年)(半)?`

/** 提前两小时叫我 becomes 提前 叫我, so that 两小时 isn't taken for a part of a name. */
export const withoutDurations = (text: string): string => text.replace(new RegExp(DURATION, 'g'), ' ')

export function readDuration([count = '', half, unit = '', more]: readonly (string | undefined)[]): Duration {
  const number = (count === '半' ? 0.5 : parseNumber(count)) + (half || more ? 0.5 : 0)
  const months = number * (MONTHS[unit] ?? 0)
  return {
    months: Math.floor(months),
    days: Math.round(number * (DAYS[unit] ?? 0) + (months % 1) * 30),
    minutes: Math.round(number * (MINUTES[unit] ?? 0)),
  }
}

/** The day that is later by the given duration, or earlier if `direction` is -1. */
export function addDuration(day: string, { months, days }: Duration, direction: 1 | -1 = 1): string {
  const [year = 0, month = 0, date] = day.split('-').map(Number)
  const moved = new Date(Date.UTC(year, month - 1 + direction * months, date)).toISOString().slice(0, 10)
  return dayAfter(moved, direction * days)
}

const findDurations = (text: string, form = DURATION): Duration[] =>
  [...text.matchAll(new RegExp(form, 'g'))].map(([, ...groups]) => readDuration(groups))

export const parseMinutes = (text: string): number | undefined =>
  findDurations(text).reduce((sum, { minutes }) => sum + minutes, 0) || undefined

/**
 * The end of a planned period, as in 三个月读完十二本书. Past periods (骑了八年) and rates (一天十页) don't count. Of
 * several periods, the longest one counts.
 */
export const endOfPeriod = (text: string, today: string): string | undefined =>
  findDurations(text, `(?<![了过每第\\d一二三四五六七八九十])${DURATION}`)
    .map((length) => addDuration(today, length))
    .filter((day) => day > dayAfter(today, 1))
    .sort()
    .at(-1)

/** The words that may stand between 前 and 提醒我, as in 前两天晚上八点再提醒我. */
const TIME_WORDS = '[\\d一二两三四五六七八九十半个天周月星期礼拜小时分钟刻早晚上下中午点:：记得再]+'
/** Matches 提前两天, 前两天提醒我 and 头两天提醒我. In 前两天老师提醒我交作业 the past days are meant. */
const AHEAD = new RegExp(`(?:提[前早]|[前头](?=${TIME_WORDS}(?:提醒|[叫喊]我)))${DURATION}`)

export function parseLeadTime(text: string): { days: number; minutes: number } | undefined {
  const [, ...groups] = AHEAD.exec(text) ?? []
  if (!groups.length) return undefined
  const { months, days, minutes } = readDuration(groups)
  return { days: days + 30 * months, minutes }
}
