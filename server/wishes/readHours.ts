/** Several hours of a day, and the text without them: 早上七点和晚上八点 · 早中晚 */
import { dayAfter, type UserClock } from '../userClock.ts'
import { HOUR, PART_OF_HOUR } from './phrases.ts'
import { inSameHalf, readWhen } from './readWhen.ts'

const HOURS = new RegExp(
  `${PART_OF_HOUR}?${HOUR}钟?(?:(?:[和跟与及、，,\\s]|还有|以及)*${PART_OF_HOUR}?${HOUR}钟?)+(?:各一次|各|[，,的])*`,
)
const EACH_HOUR = new RegExp(`(${PART_OF_HOUR}?)(${HOUR})`, 'g')
/** Hours that people name together. */
const USUAL: readonly [RegExp, string][] = [
  [/早中晚(?![餐饭])/, '早上8点、中午12点、晚上8点'],
  [new RegExp(`早晚([^，,。早晚]{0,8}[，,]?)(${HOUR})`), '$1早上$2、晚上$2'],
  [/早晚(?![餐饭])/, '早上8点、晚上8点'],
]

export function readHours(text: string, clock: UserClock): { times: string[]; rest: string } {
  // 8点12点4点
  const apart = text.replace(/点(?=(?:\d{1,2}|[一二三四五六七八九十]{1,2})点)/g, '点、')
  const spelled = USUAL.reduce((words, [from, to]) => words.replace(from, to), apart)
  const [found = ''] = HOURS.exec(spelled) ?? []
  const times: string[] = []
  for (const [hour, part] of found.matchAll(EACH_HOUR)) {
    const { time } = readWhen(hour, clock, dayAfter(clock.day(), 1))
    if (time) times.push(part ? time : inSameHalf(time, hour, times.at(-1)))
  }
  return times.length > 1 ? { times: [...new Set(times)], rest: spelled.replace(found, '') } : { times: [], rest: text }
}
