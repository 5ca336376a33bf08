/** The days that lie behind somebody who looks back: 去年夏天 · 上周 · 三月份 · 最近三天 */
import { dayAfter, type UserClock } from '../userClock.ts'
import { readNumber } from './readWhen.ts'

export interface Span {
  /** YYYY-MM-DD, both of them included. */
  from: string
  to: string
  /** What is said besides. */
  rest: string
}

type Days = [from: string, to: string]

const monthOf = (year: number, month: number): string => new Date(Date.UTC(year, month - 1)).toISOString().slice(0, 10)
const months = (year: number, first: number, last = first): Days => [
  monthOf(year, first),
  dayAfter(monthOf(year, last + 1), -1),
]
/** The latest that has begun, where no year is named. */
const lately = (today: string, year: string | undefined, daysOf: (year: number) => Days): Days => {
  const now = Number(today.slice(0, 4))
  if (year) return daysOf({ 今年: now, 去年: now - 1, 前年: now - 2 }[year] ?? Number.parseInt(year, 10))
  const days = daysOf(now)
  return days[0] <= today ? days : daysOf(now - 1)
}

const NAMED: Partial<Record<string, (year: number) => Days>> = {
  春: (year) => months(year, 3, 5),
  夏: (year) => months(year, 6, 8),
  秋: (year) => months(year, 9, 11),
  冬: (year) => months(year, 12, 14),
  上半年: (year) => months(year, 1, 6),
  下半年: (year) => months(year, 7, 12),
  暑假: (year) => months(year, 7, 8),
  五一: (year) => [`${year}-05-01`, `${year}-05-05`],
  国庆: (year) => [`${year}-10-01`, `${year}-10-07`],
}
const YEAR = '(今年|去年|前年|\\d{4}年)'
const NUMBER = '(\\d{1,2}|[一二两三四五六七八九十]{1,3})'
const two = (number: number) => String(number).padStart(2, '0')
const BACK: Partial<Record<string, number>> = { 上上: -2, 上: -1 }

const SPANS: readonly [RegExp, (today: string, ...groups: (string | undefined)[]) => Days][] = [
  [
    new RegExp(`${YEAR}?的?(春|夏|秋|冬)(?:天|季)|${YEAR}?的?(上半年|下半年|暑假|五一|国庆)(?:假期|节|期间)?`),
    (today, year, season, other, name) => lately(today, year ?? other, NAMED[season ?? name ?? '']!),
  ],
  [
    new RegExp(`${YEAR}?的?${NUMBER}月(?:份|${NUMBER}[日号]?)?`),
    (today, year, month = '', date) =>
      lately(today, year, (known) => {
        const days = months(known, readNumber(month))
        const day = `${days[0].slice(0, 8)}${two(readNumber(date ?? '1'))}`
        return date ? [day, day] : days
      }),
  ],
  [new RegExp(YEAR), (today, year) => lately(today, year, (known) => months(known, 1, 12))],
  [
    /(上上|上|这|本)个?月/,
    (today, which = '') => months(Number(today.slice(0, 4)), Number(today.slice(5, 7)) + (BACK[which] ?? 0)),
  ],
  [
    /(上上|上|这|本)个?(?:周|星期|礼拜)(?:([一二三四五六])|([日天])|(末))?/,
    (today, which = '', weekday, sunday, weekend) => {
      const monday = dayAfter(today, 7 * (BACK[which] ?? 0) - ((new Date(today).getUTCDay() + 6) % 7))
      const first = weekend ? 5 : sunday ? 6 : weekday ? '一二三四五六'.indexOf(weekday) : 0
      return [dayAfter(monday, first), dayAfter(monday, weekday ? first : 6)]
    },
  ],
  [
    /(大前天|前天|昨天|昨晚|今天|今早|今晚)(?:早上|上午|中午|下午|晚上)?/,
    (today, name = '') => {
      const day = dayAfter(today, { 大前天: -3, 前天: -2, 昨天: -1, 昨晚: -1 }[name] ?? 0)
      return [day, day]
    },
  ],
  [
    new RegExp(`(?:最近|过去|近|前|这)的?${NUMBER}个?(天|周|星期|礼拜|月|年)(?!前)`),
    (today, count = '', unit = '') => {
      const days = { 天: 1, 月: 30, 年: 365 }[unit] ?? 7
      return [dayAfter(today, 1 - days * readNumber(count)), today]
    },
  ],
  [/(?:这|前)几天/, (today) => [dayAfter(today, -7), today]],
]

export function readSpan(said: string, clock: UserClock): Span | undefined {
  const today = clock.day()
  for (const [heard, daysOf] of SPANS) {
    const found = heard.exec(said)
    if (!found) continue
    const [from, to] = daysOf(today, ...found.slice(1))
    return { from, to, rest: said.replace(found[0], '') }
  }
  return undefined
}
