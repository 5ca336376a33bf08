/** Several hours of a day, and the text without them: 早上七点和晚上八点 · 早中晚 */
import { dayAfter, type UserClock } from '../userClock.ts'
import { HOUR, PART_OF_HOUR } from './phrases.ts'
import { inSameHalf, readWhen } from './readWhen.ts'

const HOURS = new RegExp(
  `${PART_OF_HOUR}?${HOUR}钟?(?:(?:[和跟与及、，,\\s]|还有|以及)*${PART_OF_HOUR}?${HOUR}钟?)+(?:各一次|各|[，,的])*`,
)
const NAMED = new RegExp(HOUR, 'g')
const EACH_HOUR = new RegExp(`(${PART_OF_HOUR}?)(${HOUR})`, 'g')
/** Hours that people name together. */
const USUAL: readonly [RegExp, string][] = [
  [/早中晚(?![餐饭])|(?:早中晚|三)[餐顿]?饭?[之以]?[后前](?!天)/, '早上8点、中午12点半、晚上7点'],
  [new RegExp(`早晚([^，,。早晚]{0,8}[，,]?)(${HOUR})`), '$1早上$2、晚上$2'],
  [/早晚(?![餐饭])/, '早上8点、晚上8点'],
]

export function readHours(text: string, clock: UserClock): { times: string[]; rest: string } {
  // 8点12点4点
  const apart = text.replace(/点(?=(?:\d{1,2}|[一二三四五六七八九十]{1,2})点)/g, '点、')
  // 早晚各吸一次药，早七点晚九点: the hours are named apart.
  const isNamed = (apart.match(NAMED)?.length ?? 0) > 1
  const spelled = (isNamed ? [] : USUAL).reduce((words, [from, to]) => words.replace(from, to), apart)
  const [found = ''] = HOURS.exec(spelled) ?? []
  const times: string[] = []
  for (const [hour, part] of found.matchAll(EACH_HOUR)) {
    const { time } = readWhen(hour, clock, dayAfter(clock.day(), 1))
    if (time) times.push(part ? time : inSameHalf(time, hour, times.at(-1)))
  }
  return times.length > 1 ? { times: [...new Set(times)], rest: spelled.replace(found, '') } : { times: [], rest: text }
}

const NAMES_HALF = /早|上午|中午|下午|傍晚|晚上|[今明]晚|凌晨|夜|0\d[:：]|(?:1[3-9]|2[0-3])[:：点]/
const minutesOf = (time: string) => 60 * Number(time.slice(0, 2)) + Number(time.slice(3))
const inOtherHalf = (time: string) => `${String((Number(time.slice(0, 2)) + 12) % 24).padStart(2, '0')}${time.slice(2)}`

/** 改成六点半 means the morning of what stands at 06:00, and the evening of what stands at 18:00. */
export function hourBeside(time: string, said: string, before: string | null | undefined): string {
  if (!before || NAMES_HALF.test(said)) return time
  const [early = time, late = time] = [time, inOtherHalf(time)].sort()
  const distance = (each: string) => Math.abs(minutesOf(each) - minutesOf(before))
  // Nobody moves a meeting of ten o'clock to the small hours.
  if (early < (before > '09:00' ? '07:00' : '06:00') && before >= '08:00') return late
  if (distance(early) === distance(late)) return time
  return distance(early) < distance(late) ? early : late
}
