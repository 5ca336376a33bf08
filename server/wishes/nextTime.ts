/** 宝宝十点二十吃的奶，三个钟头一顿，下一顿叫我: the hour of the next one, reckoned from the last. */
import type { UserClock } from '../userClock.ts'
import { HOUR, NUMBER, PART_OF_HOUR } from './phrases.ts'
import { readMinutes } from './readMinutes.ts'
import { readWhen } from './readWhen.ts'

const DONE = new RegExp(
  `(${PART_OF_HOUR}?${HOUR})(?:刚刚?)?([吃喂喝打换吸量滴服敷])(?:的|了|过)([^，,。\\d]{0,6})[，,。\\s]*每?隔?((?:半|${NUMBER})个?半?(?:小时|钟头))(?:[以之]?后(?:再\\2?)?|[^，,。]{0,3}一[顿次回])`,
)
/** 退烧药隔六小时才能再吃，刚才两点吃的 */
const SPAN_FIRST = new RegExp(
  `[每隔]?((?:半|${NUMBER})个?半?(?:小时|钟头))[^，,。]{0,8}[，,](?:刚才|刚刚?|上次|我)*(${PART_OF_HOUR}?${HOUR})(?:刚刚?)?[吃喂喝打换吸量滴服敷](?:的|了|过)`,
)
const NEXT = /下一?[顿次回](?:的时候|时)?/
const HAS_OWN = /^[，,]?(?:提醒|[叫喊催])我(?!一?[声下])[^，,。吧哦]{2}/
const [HALF_DAY, DAY] = [720, 1440]

const minutesOf = (time: string) => 60 * Number(time.slice(0, 2)) + Number(time.slice(3))
const two = (number: number) => String(number).padStart(2, '0')

export function withNextTime(text: string, clock: UserClock): string {
  const [all = '', before = '', at = ''] = SPAN_FIRST.exec(text) ?? []
  // DONE is read second and wins; where it finds nothing, its parts fall back to those of
  // SPAN_FIRST, which has no verb or thing. If neither fits, told stays empty and the text goes
  // back as it came.
  const [told = all, last = at, verb = '', thing = '', span = before] = DONE.exec(text) ?? []
  const { time } = told ? readWhen(last, clock) : {}
  if (!time || !/[叫喊催提]|说一?声/.test(text)) return text
  const later = minutesOf(time) + (readMinutes(span).minutes ?? 0)
  const now = minutesOf(clock.time())
  // 十点二十 may have been in the morning or in the evening.
  const ahead = [0, HALF_DAY].map((half) => (later + half - now + DAY) % DAY)
  // If the time read is 10:20 and the span three hours, later is 800. At 22:30, which is 1350, the
  // two guesses lie 890 and 170 minutes ahead; the nearer gives 80, so 01:20. A named part of the
  // day rules out the second guess.
  const next = (now + Math.min(...(new RegExp(PART_OF_HOUR).test(last) ? ahead.slice(0, 1) : ahead))) % DAY
  const hour = `${two(Math.floor(next / 60))}:${two(next % 60)}`
  // 六小时后提醒我再量一次体温
  const isNamed = HAS_OWN.test(text.slice(text.indexOf(told) + told.length))
  // 宝宝十点二十吃的奶，三个钟头一顿，下一顿叫我, said at noon, becomes 宝宝13:20吃奶，叫我. Where a task of its own follows
  // 提醒我, the verb and thing would compete with it and are left out.
  return text.replace(told, isNamed ? hour : `${hour}${verb}${thing}`).replace(NEXT, '')
}
