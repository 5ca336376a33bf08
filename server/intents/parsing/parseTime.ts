/** Finds the time of day in a sentence: 下午三点半 · 18:00 · 两点到四点 */
import { zh, type ParsedComponents, type ParsedResult } from 'chrono-node'

interface Hour {
  /** HH:mm */
  time: string
  endTime?: string
  /** 今晚十二点 means 00:00 of the next day. */
  isMidnight: boolean
  said: string
}

const NUMBER = '[\\d一二两三四五六七八九十]'
/** Replaces expressions that the library chrono-node doesn't know. */
const REPLACEMENTS: readonly [RegExp, string][] = [
  // 三点和四点之间 is one period, not two times.
  [/(?<=点半?)[和跟](?=[^，,。]{2,6}之间)/g, '到'],
  [/点一刻/g, '点15分'],
  [/点三刻/g, '点45分'],
  // In 八点一起去 the 一 isn't a minute. 快一点 and 同一时间 contain no time at all.
  [new RegExp(`点(?=${NUMBER}(?!十|分|${NUMBER}))`, 'g'), '点，'],
  [/(?<=[有快慢早晚多少大小高低轻重了])一点|一点(?=点)|一时(?=间)/g, '一些'],
  [new RegExp(`早晚各?(${NUMBER}+点半?)`, 'g'), '早上$1和晚上$1'],
  [new RegExp(`([早晚])(?=${NUMBER}+[点:：])`, 'g'), '$1上'],
  [/(?<![周期拜])一大?早上?|[清早]晨/g, '早上'],
  [/(?:晚上|[半深]夜|夜里)(?=[1-4一二两三四]点)/g, '凌晨'],
  [/傍晚|[半深]夜|夜里/g, '晚上'],
]

/** Removes the spaces after the numbers of a time or date: 下午 5 点 becomes 下午 5点, and 3 月 8 号 becomes 3月 8号. */
export const joinTimes = (text: string): string => text.replace(/(?<=\d)\s+(?=[点号日月])/g, '')

export const normalizeTimes = (text: string): string =>
  REPLACEMENTS.reduce((words, [from, to]) => words.replace(from, to), joinTimes(text))

const USUAL_HOURS: readonly [part: string, time: string][] = [
  ['早上', '08:00'],
  ['上午', '10:00'],
  ['中午', '12:00'],
  ['下午', '15:00'],
  ['晚上', '20:00'],
]
/** The default time if only a part of the day is mentioned, such as 晚上. */
export const defaultTime = (text: string): string | undefined => USUAL_HOURS.find(([part]) => text.includes(part))?.[1]

interface Around {
  /** The present time as HH:mm. Empty if the sentence is about another day than today. */
  now: string
  /** The old time of a plan that the sentence changes. */
  before?: string | null
}

export function parseTime(text: string, around: Around): Hour | undefined {
  const found = zh.hans.strict.parse(text).find(({ start }) => start.isCertain('hour'))
  if (!found) return undefined
  const { start, end, text: said } = found
  const isMidnight = start.get('hour') === 12 && said.includes('晚')
  const isTold = start.isCertain('meridiem') || /^\D*[0零]/.test(said)
  const time = formatTime(start, isMidnight || (!isTold && isInLaterHalf(found, text, around)))
  const ends = end ? [formatTime(end), formatTime(end, true)] : []
  return { time, endTime: ends.find((each) => each > time), isMidnight, said }
}

/** Matches what happens in the morning, such as getting up. */
const IS_EARLY = /起床|起来|早.{0,2}起|早[会课班操餐饭]|(?<!提)醒|闹[钟铃]/
const CALLS = /[叫喊]我?[吧。！!]*$/

/**
 * Whether a time without 上午 or 下午 is after noon. 三点 is in the afternoon. 八点 means the next eight o'clock. If a
 * plan is moved from 19:00 to 十点, the new time is in the evening, too.
 */
function isInLaterHalf({ start, index }: ParsedResult, text: string, { now, before }: Around): boolean {
  const hours = start.get('hour')!
  // An earlier part of the sentence may name the part of the day: 明天晚上吃饭，七点
  const told = text.slice(0, index).match(/早上|上午|下午|晚上|晚饭/g)
  if (told) return /下午|晚/.test(told.at(-1)!)
  if (before) return Number.parseInt(before, 10) > hours + (hours < 7 ? 2 : 6)
  // 明天六点叫我 means getting up in the morning, but 三点叫醒我, said about today, means the end of a nap.
  const isEarly = hours > 4 ? IS_EARLY.test(text) || (!now && CALLS.test(text)) : !now && IS_EARLY.test(text)
  return !isEarly && (hours < 7 || (formatTime(start) <= now && formatTime(start, true) > now))
}

function formatTime(at: ParsedComponents, isLate = false): string {
  const hours = (at.get('hour')! + (isLate ? 12 : 0)) % 24
  return [hours, at.get('minute') ?? 0].map((number) => String(number).padStart(2, '0')).join(':')
}
