/** Several days of one thing: 下周一到周五 · 下周二三四 · 15号到20号 · 周末两天 · 接下来三天 */
import { dayAfter, daysBetween, type UserClock } from '../userClock.ts'
import { NUMBER } from './phrases.ts'
import { mondayOf, readNumber, readWhen } from './readWhen.ts'

/**
 * Finds a phrase for several days in a sentence and turns it into day strings counted from the
 * user's own today. `daysInRow` tries its patterns in a fixed order: weekdays, two near days, the
 * weekend, dates of the month, a whole week, and last a number of coming days. The first that
 * applies settles the result. Days already past are dropped, so `days` may come back empty, while
 * a sentence without such a phrase gives undefined.
 */
export interface Days {
  found: string
  days: string[]
  /** Of 接下来三天 today may be over. */
  most?: number
}

const WEEK = '(?:周|星期|礼拜)'
const WEEKDAYS = new RegExp(
  `(?:([这本下])个?)?${WEEK}(?:([一二三四五六])[到至~-]${WEEK}?([二三四五六日天])|([一二三四五六日天]{2,6})(?![点月号]))`,
)
/** 明天和后天 · 明后两天 */
const NEAR_DAYS = /([今明后])天?(?:[和跟、，,]|以及)?([明后])(?:天(?:两天)?|两天)/
const WEEKEND = /([这本下])?个?周末两天/
const DATES = new RegExp(`(${NUMBER}[号日]?)[到至~-](${NUMBER}[号日])`)
/** 这周夜班，今天五点半叫我 is meant for today alone. */
const WHOLE_WEEK = new RegExp(
  `([这本下])个?${WEEK}(?![一二三四五六日末]|天(?!天))(?=[^]*(?:班|每天|天天|每晚|都))(?![^]*(?<!从)(?:今[天晚]|[明后]天|明[早晚]))`,
)
const NEXT_DAYS =
  /(?:从?(明天)(?:开始|起)?[，,]?)?(?:(?:接下来|未来|这)的?|连[着续上]?[^，,\d一二三四五六七]{0,3})([两三四五六七])天(?:(?=[^]*(?:每|都|天天|班))|(?<=连[着续].天))(?![^]*(?:终于|总算|结果))/

const WEEK_DAYS = '一二三四五六日'
/**
 * 天 is read as 日, so places run from 0 for Monday to 6 for Sunday.
 */
const placeOf = (name: string) => WEEK_DAYS.indexOf(name.replace('天', '日'))
const between = (first: string, last: string) =>
  Array.from({ length: Math.max(0, daysBetween(first, last) + 1) }, (_, ahead) => dayAfter(first, ahead))

/** Those of them that are to come. */
export function daysInRow(text: string, clock: UserClock): Days | undefined {
  const today = clock.day()
  // Only 下 moves a week on; 这, 本 and no word at all mean the current one.
  const monday = (week = '') => dayAfter(mondayOf(today), week === '下' ? 7 : 0)
  const isOnce =
    /出差|培训|[休请放]假|不在|外地|旅[游行]|回老家|考试|年会|去(?!上[班学课]).*玩|停[水电气课]/.test(text) &&
    !/每|提醒|[叫喊]我/.test(text)
  // Days are compared as text, which needs the year first and two-digit months and days.
  const toCome = (found: string, days: readonly string[]) => ({ found, days: days.filter((day) => day >= today) })
  const [weekdays, week, from = '', to = '', listed = ''] = WEEKDAYS.exec(text) ?? []
  // 周四到周六我去长沙出差, but each week 周一到周五叫我起床
  if (weekdays && (week || (isOnce && !listed))) {
    // 二三四 gives places 1, 2 and 3, and 一到五 gives slice(0, 5); a range running backwards, such as
    // 五到二, gives none.
    const places = listed ? Array.from(listed, placeOf) : [...Array(7).keys()].slice(placeOf(from), placeOf(to) + 1)
    return toCome(
      weekdays,
      places.map((place) => dayAfter(monday(week), place)),
    )
  }
  const [near, one = '', other = ''] = NEAR_DAYS.exec(text) ?? []
  if (near)
    return toCome(
      near,
      [one, other].map((name) => dayAfter(today, '今明后'.indexOf(name))),
    )
  const [weekend, which] = WEEKEND.exec(text) ?? []
  if (weekend) return toCome(weekend, between(dayAfter(monday(which), 5), dayAfter(monday(which), 6)))
  const [dates, first = '', last = ''] = DATES.exec(text) ?? []
  if (dates) {
    const { day = today } = readWhen(`${first.replace(/[号日]$/, '')}号`, clock)
    // For 15号到20号 this is 5, and `between` counts both ends, so six days result. 28号到3号 comes out
    // negative and is declined.
    const length = readNumber(last.slice(0, -1)) - Number(day.slice(8))
    return length > 0 ? toCome(dates, between(day, dayAfter(day, length))) : undefined
  }
  const [whole, when] = WHOLE_WEEK.exec(text) ?? []
  if (whole) return toCome(whole, between(monday(when), dayAfter(monday(when), 6)))
  const [next, tomorrow, count = ''] = NEXT_DAYS.exec(text) ?? []
  const most = readNumber(count || '0')
  const start = dayAfter(today, tomorrow ? 1 : 0)
  // 接下来三天 yields four days, today and the three after it, with `most` 3, so the caller must still
  // choose which three to use.
  return next ? { ...toCome(next, between(start, dayAfter(start, most))), most } : undefined
}
