/** 提前三天提醒我 · 家长会之前两天提醒我准备发言稿 */
import { HOUR, PART_OF_HOUR } from './phrases.ts'
import { readNumber } from './readWhen.ts'

export interface Ahead {
  days: number
  minutes: number
  /** 提前一晚 */
  isEvening: boolean
  /** 提前一天晚上8点 */
  hour: string
  /** What is said before and after it. */
  before: string
  after: string
}

const DAYS: Partial<Record<string, number>> = { 天: 1, 晚: 1, 周: 7, 星期: 7, 礼拜: 7, 月: 30 }
const MINUTES: Partial<Record<string, number>> = { 分钟: 1, 刻钟: 15, 小时: 60, 钟头: 60 }
const FEW = 3

const SPAN = '(半|几|[\\d一两俩二三四五六七八九十]{1,3})个?(半)?(天|周|星期|礼拜|月|晚|分钟|刻钟|小时|钟头)'
const TELLS = '(?:提醒我?|[叫喊催]我|通知我?|告诉我|[跟和]我说|说(?=一[声下]))(?:一声|一下|一次|一回|下)?'
const AT = `(?:的?${PART_OF_HOUR}?${HOUR})?`
const FORMS = [
  new RegExp(`(?:到时候?|记得|要|请|你|能|可以|再)*提[前早](?:${SPAN})?(?:左右|就|再|来|的?[早晚]上)*${AT}${TELLS}`),
  new RegExp(`(?<=[^，,。\\s])[之以]?前(?:的)?${SPAN}(?:左右|就|再)*${TELLS}`),
  // 周日钓鱼，前一天晚上提醒我
  new RegExp(`(?<=^|[，,])(?:前|头)(一)(半)?(天|晚)的?(?:晚上|早上)?(?:就|再)*${AT}${TELLS}`),
  // 明天三点提醒我开会，提前十分钟
  new RegExp(`(?<=${TELLS}[^]{0,40})(?:要|得)?提[前早]${SPAN}(?=[吧。!！]*$)`),
]

/**
 * Looked for in the phrase that was found and not in the whole text, so that the hour of the event
 * is not taken for the hour of the reminder.
 */
const OWN_HOUR = new RegExp(`${PART_OF_HOUR}?${HOUR}`)

export function readAhead(text: string): Ahead | undefined {
  const found = FORMS.map((form) => form.exec(text)).find(Boolean)
  if (!found) return undefined
  // 提前 without a span leaves these groups empty, and the defaults make it one day.
  const [{ length }, count = '一', half, unit = '天'] = found
  // 一个半小时 has the count 一 and a half, so 1.5, which gives 90 minutes and 0 days, as each unit
  // stands in just one of the two tables. 半天 is 0.5 and rounds up to one day.
  const number =
    (count === '半' ? 0.5 : count === '几' ? FEW : readNumber(count.replace('俩', '两'))) + (half ? 0.5 : 0)
  return {
    days: Math.round(number * (DAYS[unit] ?? 0)),
    minutes: number * (MINUTES[unit] ?? 0),
    isEvening: found[0].includes('晚'),
    hour: OWN_HOUR.exec(found[0])?.[0] ?? '',
    before: text.slice(0, found.index),
    after: text.slice(found.index + length),
  }
}
