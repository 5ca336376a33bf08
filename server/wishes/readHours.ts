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
  [/早晚(?![餐饭])/, '早上8点、晚上8点'],
]

export function readHours(text: string, clock: UserClock): { times: string[]; rest: string } {
  const spelled = USUAL.reduce((words, [from, to]) => words.replace(from, to), text)
  const [found = ''] = HOURS.exec(spelled) ?? []
  const times: string[] = []
  for (const [hour, part] of found.matchAll(EACH_HOUR)) {
    const { time } = readWhen(hour, clock, dayAfter(clock.day(), 1))
    if (time) times.push(part ? time : inSameHalf(time, hour, times.at(-1)))
  }
  return times.length > 1 ? { times: [...new Set(times)], rest: spelled.replace(found, '') } : { times: [], rest: text }
}
