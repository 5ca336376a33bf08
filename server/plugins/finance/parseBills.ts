/** Reads bills from what a user says: 午饭 26 · 昨天打车三十二块，奶茶两块五 · 发工资 12,000 */
import { classifyIntent } from '../../intents/classifier/classifyIntent.ts'
import { extractTitle } from '../../intents/classifier/extractTitle.ts'
import { parseDates } from '../../intents/parsing/parseDates.ts'
import { parseDateTime } from '../../intents/parsing/parseDateTime.ts'
import { splitClauses } from '../../intents/parsing/splitClauses.ts'
import { daysBetween, type UserClock } from '../../userClock.ts'
import type { BillFields } from './bills.ts'
import { categoryIn } from './categoryIn.ts'
import { joinNumbers, normalizeAmounts, parseAmounts } from './parseAmounts.ts'

/** Longer texts are not read, because other requests would have to wait. */
const MAX_CHARACTERS = 300

/** An amount that the user denies: 退休金 4210，不是 4200 */
const DENIED = /[，,\s]*不是\s*\d[\d.]*[元块]?/g

/**
 * A bill for 端午 normally gets the date of the last festival. If that was more days ago than this, the user is
 * preparing for the next one, and the bill gets today's date.
 */
const MAX_DAYS_AGO = 180

/** Matches what is paid already, even if it is for a later day: 买了明天的车票 230 */
const IS_PAID = /[了的]/

/**
 * The day of a bill, or `usual` if the text names none. 周一 means the last Monday. The day is only in the future if the
 * text is a plan: 后天交房租 3200
 */
function dayOfBill(text: string, clock: UserClock, usual: string): string {
  const today = clock.day()
  const { day = usual } = parseDateTime(text, clock)
  if (day <= today) return day
  // A date after the amount may belong to something else: 借给阿豪 300，他说月底还. It only counts if nothing else follows the
  // amount (打车 30，周一), or if the text ends with 的 (打车 30，周一打的).
  const [before = '', after = ''] = normalizeAmounts(text).split(/[\d.]+元/)
  const end = after.replace(parseDates(after, today)?.said ?? '', '').replace(/[，,。\s]/g, '')
  const { from = usual } = parseDates(/^$|的$/.test(end) ? text : before, today, true) ?? {}
  if (from > today) return IS_PAID.test(text) ? today : from
  return daysBetween(from, today) > MAX_DAYS_AGO ? today : from
}

/** Empty when the text contains no amount. */
export function parseBills(said: string, clock: UserClock): BillFields[] {
  if (said.length > MAX_CHARACTERS) return []
  let date = clock.day()
  return partsOf(joinNumbers(said).replace(DENIED, '')).flatMap((part) => {
    const amount = parseAmounts(part).at(-1)
    if (!amount) return []
    // In 昨天午饭 25，奶茶 12 both bills are of yesterday.
    date = dayOfBill(part, clock, date)
    const intent = classifyIntent(part).find(({ name }) => name === 'income' || name === 'expense')!.name
    const type = intent === 'income' ? 'income' : 'expense'
    return { type, amount, category: categoryIn(part, type) ?? '其他', description: extractTitle(part, intent), date }
  })
}

const IS_TOTAL = /一共|总共|合计|加起来/

/** Splits a text into parts with one amount each, which become bills. A text with a total is a single bill. */
function partsOf(text: string): string[] {
  if (parseAmounts(text).length < 2 || IS_TOTAL.test(text)) return [text]
  const parts: string[] = []
  const open: string[] = []
  for (const clause of splitClauses(text))
    // A clause may contain several bills: 门票 30 加停车 10
    for (const piece of parseAmounts(clause).length > 1 ? normalizeAmounts(clause).split(/(?<=\d元)/) : [clause]) {
      open.push(piece)
      if (parseAmounts(piece).length) parts.push(open.splice(0).join('，'))
    }
  return parts
}
