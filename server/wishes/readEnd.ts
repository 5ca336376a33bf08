/** Until when a goal runs: 三个月读完 12 本书 · 明年学会游泳 · 到六月 */
import { dayAfter, daysBetween } from '../userClock.ts'
import { EDGES } from './phrases.ts'
import { monthAfter, readNumber, readWhen } from './readWhen.ts'
import { namedDay } from './reckonWishes.ts'
import type { Hearing } from './Wish.ts'

export const COUNT = '(?<!\\d)(?:\\d{1,2}|[一两二三四五六七八九十半]{1,3})'
/** "6月" is a month, "6个月" a span. */
const SPAN = new RegExp(
  `(?:在|用|花|争取|打算|计划)*(${COUNT})\\s*(个半|个)?(年(?!级)|周|星期|礼拜|天|(?<=个|半)月|月(?=之?内|以内))(?:之?内|以内|时间|里|的时间)?[，,\\s]*`,
)
const UNTIL = '(?:在|截止|截至|期限|争取|到|是)*'
const YEAR = new RegExp(
  `${UNTIL}(?:(今|明|后|这一)年(?:年?[底末])?|年[底末])(?:之?前|之?内|以内|里|为止)?(?!\\s*(?:[\\d一二三四五六七八九十]+月|[春夏秋冬上下]))`,
)
/** To the last of its days. */
const MONTH = new RegExp(
  `${UNTIL}((?:[今明后]年)?(?:[\\d一二三四五六七八九十]{1,2}|下个?)月)(?:份|[底末])?(?:之?前|为止)?(?![\\d一二三四五六七八九十]|[底末])`,
)
const YEARS_AHEAD: Partial<Record<string, number>> = { 明: 1, 后: 2 }
/** Nobody reads twelve books in what is left of December. */
const FEW_DAYS = 7

/** The end that a sentence names, and the goal without it. "每天" and "每周" are no span. */
export function readEnd({ clock, today }: Hearing, words: string): { title: string; targetDate?: string } {
  const [found, count = '', half, unit = ''] = SPAN.exec(words.replace(/每[天周月年]|第\S天/g, '〇〇')) ?? []
  if (found && !words.slice(0, words.indexOf(found)).endsWith('每')) {
    const number = count === '半' ? 0.5 : readNumber(count) + (half === '个半' ? 0.5 : 0)
    const months = unit === '年' ? number * 12 : unit === '月' ? number : 0
    const day = months
      ? dayAfter(
          `${monthAfter(today, Math.floor(months)).slice(0, 8)}01`,
          Number(today.slice(8)) - 1 + (months % 1) * 30,
        )
      : dayAfter(today, number * (unit === '天' ? 1 : 7))
    return { title: words.replace(found, ''), targetDate: day }
  }
  const [year, which = ''] = YEAR.exec(words) ?? []
  if (year) {
    const endOf = (ahead: number) => `${Number(today.slice(0, 4)) + ahead}-12-31`
    const isOver = !YEARS_AHEAD[which] && daysBetween(today, endOf(0)) < FEW_DAYS
    return { title: words.replace(year, ''), targetDate: endOf(isOver ? 1 : (YEARS_AHEAD[which] ?? 0)) }
  }
  const [quarter] = /(?:这|本)个?季度(?:之?内|里)?/.exec(words) ?? []
  if (quarter) {
    const last = Math.ceil(Number(today.slice(5, 7)) / 3) * 3
    return {
      title: words.replace(quarter, ''),
      targetDate: dayAfter(monthAfter(`${today.slice(0, 5)}${String(last).padStart(2, '0')}-01`, 1), -1),
    }
  }
  const [thisMonth] = /(?:这|本)个?月(?:之?内|底|里)?/.exec(words) ?? []
  if (thisMonth)
    return { title: words.replace(thisMonth, ''), targetDate: dayAfter(monthAfter(`${today.slice(0, 7)}-01`, 1), -1) }
  // 国庆前跑完十公里
  const [before, feast = ''] = /(?:赶?在|到)?([^，,\d]{2,4}?)(?:之|以)?前/.exec(words) ?? []
  const then = before && namedDay(feast, today)
  if (then) return { title: words.replace(before, ''), targetDate: dayAfter(then, -1) }
  const [month, name = ''] = MONTH.exec(words) ?? []
  const { day: first } = readWhen(`${name}1号`, clock)
  if (month && first) return { title: words.replace(month, ''), targetDate: dayAfter(monthAfter(first, 1), -1) }
  const { day, rest } = readWhen(words, clock)
  return day && day > today
    ? { title: rest.replace(EDGES, '').replace(/^(?:截止|截至)?到?(?:之?前|为止)?/, ''), targetDate: day }
    : { title: words }
}
