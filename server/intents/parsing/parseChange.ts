/** Reads the new values in a request to change a record: 改到四点 · 推迟一天 · 不是两点是三点 */
import { parseAmounts } from '../../plugins/finance/parseAmounts.ts'
import type { UserClock } from '../../userClock.ts'
import type { ExistingRecord } from '../handlers/existingRecords.ts'
import type { MessageContext } from '../MessageContext.ts'
import { parseDateTime, type DateTime } from './parseDateTime.ts'
import { addDuration, DURATION, readDuration } from './parseDuration.ts'
import { NUMBER } from './parseNumber.ts'
import { parseRecurrence, type Recurrence } from './parseRecurrence.ts'

/** The new day and time, or the new name. */
export interface Change {
  /** The part of the text that has the new values. */
  words: string
  day?: string
  time?: string
  name?: string
  /** For a repeated task: its new days. */
  often?: Recurrence
}

/** Matches a request to cancel something: 牛奶不要了 */
export const CANCELS =
  /取消(?!完成)|不用|不[去要开办约]了|删[除掉了吧]|去掉|别再?[提叫喊]|(?<![多少])算了|停(?=[了掉用]|[一几两]|$)|[先暂]停|关[掉了]|退[了掉]|退[货款]了/

/** Matches 明天不取快递了, which cancels a single plan. It doesn't cancel a habit: 今晚不跑步了 is only a day off. */
export const NOT_THIS_TIME = /不(?!是)[^，,。！!]{1,8}了(?=$|[吧哦哈呢呀啊，,。！!])/

const ASKS_FOR_CHANGE =
  /^[^]*(?:[改换挪推移提调延][前后迟]?(?:[名成到为至叫]+|回(?![来去原]))|应该叫|改(?=\s?[今明后下周\d]))/
const IS = /^[^]*(?<![不还只就要可但])是/

/**
 * Splits a request before the new value: 把周会改到四点 becomes 把周会改到 and 四点. If the user only cancels something
 * (四点的不用了), there is no new value, and `after` is empty.
 */
export function splitAtChange(text: string): { before: string; after: string } {
  const [before] = ASKS_FOR_CHANGE.exec(text) ?? IS.exec(text) ?? []
  return before
    ? { before, after: text.slice(before.length).trim() }
    : { before: text, after: CANCELS.test(text) || NOT_THIS_TIME.test(text) ? '' : text }
}

/** Matches punctuation and particles around a new name: 改成“周会”吧 */
const FRAME = /^[了：:“「"]+|[”」"吧呀啊哦。！!]+$/g
/** Matches a new amount, which isn't a name: 改成六杯 */
const IS_AMOUNT = new RegExp(`^(?:${NUMBER})`)

export function parseChange({ text, clock }: MessageContext, known: ExistingRecord): Change | undefined {
  const { after: words } = splitAtChange(text)
  const when = parseDateTime(words, clock, known)
  const { day, time = timeInPartOfDay(known, when) } = moveBy(text, clock, known) ?? when
  // For a repeated task, 改到周四 means every Thursday.
  const often = /^(?:每|(?:周|星期|礼拜)[一二三四五六日天末]|工作日)/.test(words)
    ? parseRecurrence(words.replace(/^每?/, '每'))
    : undefined
  const hasSum = parseAmounts(words).length > 0
  // Only words after 改成 and the like can be a new name. Words after 是 (会议链接是…) or 到 (移到打卡里) can't.
  const isValue = /[^到至]$/.test(ASKS_FOR_CHANGE.exec(text)?.[0] ?? '') && !day && !time && !hasSum && !often
  const isAmount = IS_AMOUNT.test(words)
  const name = (isValue && !isAmount && words.replace(FRAME, '')) || undefined
  if (!day && !time && !name && !often && !hasSum && !(isValue && isAmount)) return undefined
  return { words, day, time, name, often: often === 'other' ? undefined : often }
}

/** Matches a shift by a duration: 推迟一个小时 · 往后推一天 · 提前半小时 */
const BY = new RegExp(`(推迟|推后|延后|往后|晚|提前|往前|早)[推挪延]?${DURATION}`)

function moveBy(
  text: string,
  clock: UserClock,
  { date, time }: ExistingRecord,
): Pick<Change, 'day' | 'time'> | undefined {
  const [, way = '', ...length] = BY.exec(text) ?? []
  if (!way || !(date || time)) return undefined
  const direction = /前|早/.test(way) ? -1 : 1
  const { minutes, ...days } = readDuration(length)
  const today = clock.day()
  // 推迟一天 for an overdue todo means tomorrow.
  const from = date && (date >= today || direction < 0) ? date : today
  const day = addDuration(from, { ...days, minutes }, direction)
  const shift = direction * minutes * 60_000
  const moved = time ? clock.at(day, time) + shift : undefined
  // If a todo was due an hour ago, 推迟半小时 means half an hour from now. A repeated task, which has no `date`, comes
  // half an hour after its usual time.
  const at = moved && date && shift > 0 && moved <= Date.now() ? Date.now() + shift : moved
  return at ? { day: clock.day(at), time: clock.time(at) } : { day }
}

/** Whether a message names a day, a time, a duration or an amount: 改到四点 · 推迟一小时 · 20 那笔删了 */
export function namesValue({ text, clock }: MessageContext): boolean {
  const { day, time, defaultTime } = parseDateTime(text, clock)
  return !!(day ?? time ?? defaultTime) || BY.test(text) || parseAmounts(text).length > 0
}

/**
 * The new time of a record if the user names only a part of the day: after 改到下午, a meeting at 10:00 gets the
 * default time for the afternoon. After 改到周四晚上, a meeting at 19:00 keeps its time, because it is in the evening
 * already.
 */
function timeInPartOfDay({ time }: ExistingRecord, { defaultTime }: DateTime): string | undefined {
  const hoursOf = (at: string) => Number.parseInt(at, 10)
  return time && defaultTime && Math.abs(hoursOf(time) - hoursOf(defaultTime)) < 4 ? undefined : defaultTime
}
