/** Reads how often something is repeated: 每天 · 工作日 · 每周一三五 · 每月5号 · 每年6月1号 */
import { parseDates } from './parseDates.ts'
import { parseNumber } from './parseNumber.ts'

export interface Recurrence {
  frequency: 'daily' | 'weekly' | 'monthly'
  /** 0 is Sunday. */
  daysOfWeek?: number[]
  dayOfMonth?: number
  months?: number[]
}

const NUMBER = '[两二三四五六七八九十\\d]+'
const WEEK = '(?:周|星期|礼拜)'
const DAY = '[一二三四五六日天](?![次个])'
const NAMES = '日一二三四五六'

/** Matches several weekdays: 一三五 · 周二和周四 · 周一到周五. In 周三五点, the 五 belongs to the time. */
const WEEKDAYS = new RegExp(`${WEEK}(${DAY}(?:[、和到至~-]|${WEEK}|${DAY}(?![点十]))*)`)

function weekly(text: string): Recurrence {
  const [, named = ''] = WEEKDAYS.exec(text) ?? []
  const days = Array.from(named.replaceAll('天', '日'), (letter) => NAMES.indexOf(letter)).filter((day) => day >= 0)
  const [first = 0, last = 0] = days
  const range = () => Array.from({ length: ((last - first + 7) % 7) + 1 }, (_, at) => (first + at) % 7)
  return { frequency: 'weekly', daysOfWeek: /[到至~-]/.test(named) ? range() : days }
}

/**
 * Dates are read as if today were this day. January has 31 days, so 每月最后一天 becomes the 31st. In months without a
 * 31st, the task then runs on their last day.
 */
const JANUARY = '2026-01-01'
const dateIn = (text: string): string => parseDates(text, JANUARY)?.from ?? JANUARY
const monthly = (text: string, months?: number[]): Recurrence => ({
  frequency: 'monthly',
  dayOfMonth: Number(dateIn(text).slice(8)),
  ...(months && { months }),
})

function everyMonths(text: string, some = ''): Recurrence {
  const step = some.startsWith('半') ? 6 : some.startsWith('季') ? 3 : parseNumber(some[0]!)
  const months = Array.from({ length: 12 / step }, (_, at) => 1 + at * step)
  return monthly(text, months)
}

/** Timed tasks can't repeat a date of the lunar calendar, because it falls on another day each year. */
function yearly(text: string): Recurrence | 'other' {
  if (/农历|月初.|[正腊]月/.test(text)) return 'other'
  return monthly(text, [Number(dateIn(text).slice(5, 7))])
}

const SOME_MONTHS = '(半年|季度?|[两二三四六]个月)'

/** The first matching pattern is used. */
const FORMS: readonly [form: string, read: (text: string, some?: string) => Recurrence | 'other'][] = [
  [`[每隔]个?${SOME_MONTHS}`, everyMonths],
  [`${SOME_MONTHS}.{0,5}一[次回换]`, everyMonths],
  [`每隔|隔[一天日周]|双周|[每隔]${NUMBER}(?:天|个|${WEEK})`, () => 'other'],
  [`${NUMBER}(?:天|个?${WEEK}).{0,5}一[次回]`, () => 'other'],
  ['每个?月的?(?:第.|头一?|最后一?)个', () => 'other'],
  ['每年|年年', yearly],
  ['每个?月|月月', (text) => monthly(text)],
  ['工作日|上[班学]的?日|周末不', () => ({ frequency: 'weekly', daysOfWeek: [1, 2, 3, 4, 5] })],
  [`每个?${WEEK}末`, () => ({ frequency: 'weekly', daysOfWeek: [6, 0] })],
  [`每个?${WEEK}|${WEEK}${DAY}[到至]`, weekly],
  ['每[天日早晚]|天天|日日|一天[两二三四]', () => ({ frequency: 'daily' })],
  // 逢周三 · 周二周四下午 · 以后礼拜天晚上都叫我
  [`[逢到]${WEEK}|${WEEK}${DAY}(?:${DAY}(?!点)|[和、]?${WEEK}|.*都)|一个?${WEEK}.{0,5}一[次回]`, weekly],
  [`[每逢到](?:\\d+|${NUMBER})[号日]`, (text) => monthly(text)],
  ['以后|往后', () => ({ frequency: 'daily' })],
]

/** Returns "other" for a repetition that timed tasks don't support: 隔天 · 每两周 · 每月第一个周六 */
export function parseRecurrence(said: string): Recurrence | 'other' | undefined {
  const text = said.replace(/(?<![周期拜])(一三五|二四六)/, '周$1')
  for (const [form, read] of FORMS) {
    const found = new RegExp(form).exec(text)
    // `read` uses the first date of its text. In 月底要交电费，每月25号提醒我 that must be 25号, not 月底. So the part
    // about the repetition is put first.
    if (found) return read(`${text.slice(found.index)}，${text}`, found[1])
  }
  return undefined
}
