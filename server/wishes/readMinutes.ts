import { readNumber } from './readWhen.ts'

const NUMBER = '\\d{1,3}(?:\\.5)?|[一二两三四五六七八九十]{1,3}'
const HOURS = new RegExp(`(${NUMBER})\\s*个?(半)?(?:小时|钟头)(半)?`)
const MINUTES = new RegExp(`(${NUMBER})\\s*(?:分钟?|min(?:ute)?s?)`, 'i')
const HALF_HOUR = /半个?(?:小时|钟头)/
const QUARTER = /一刻钟/

/** How long something is to last, and the sentence without it. */
export function readMinutes(text: string): { minutes?: number; rest: string } {
  let minutes = 0
  const take = (words: RegExp, count: (found: RegExpExecArray) => number) => {
    const found = words.exec(text)
    if (!found) return
    minutes += count(found)
    text = text.replace(found[0], '')
  }
  take(HOURS, ([, hours = '', ...halves]) => 60 * (readNumber(hours) + (halves.some(Boolean) ? 0.5 : 0)))
  take(HALF_HOUR, () => 30)
  take(QUARTER, () => 15)
  take(MINUTES, ([, count = '']) => readNumber(count))
  return { minutes: Math.round(minutes) || undefined, rest: text }
}
