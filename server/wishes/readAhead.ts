/** 提前三天提醒我 · 提前半小时叫我 */
import { readNumber } from './readWhen.ts'

export interface Ahead {
  days: number
  minutes: number
  /** What is said besides. */
  rest: string
}

const DAYS: Partial<Record<string, number>> = { 天: 1, 晚: 1, 周: 7, 星期: 7, 礼拜: 7, 月: 30 }
const MINUTES: Partial<Record<string, number>> = { 分钟: 1, 刻钟: 15, 小时: 60, 钟头: 60 }
const FEW = 3

const AHEAD =
  /(?:到时候?|记得|要|请)*提[前早](半|几|[\d一二两三四五六七八九十]{1,3})?个?(天|周|星期|礼拜|月|晚|分钟|刻钟|小时|钟头)?(?:左右|就)?(告诉我|[跟和]我说)?(?:一声|一下)?/

export function readAhead(text: string): Ahead | undefined {
  const [found, count = '一', unit = '天', tells] = AHEAD.exec(text) ?? []
  if (!found) return undefined
  const number = count === '半' ? 0.5 : count === '几' ? FEW : readNumber(count)
  return {
    days: Math.round(number * (DAYS[unit] ?? 0)),
    minutes: number * (MINUTES[unit] ?? 0),
    rest: text.replace(found, tells ? '提醒我' : ''),
  }
}
