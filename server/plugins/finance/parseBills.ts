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

/** The day of a bill, or `usual` if the text names none. It is never in the future: 周一 means the last Monday. */
function dayOfBill(text: string, clock: UserClock, usual: string): string {
  const today = clock.day()
  const { day = usual } = parseDateTime(text, clock)
  if (day <= today) return day
  // In 打车 30，周一 the date after the amount is the day of the bill. In 借给阿豪 300，他说月底还 it belongs to something else.
  const [before = '', after = ''] = normalizeAmounts(text).split(/[\d.]+元/)
  const end = after.replace(/[，,。的\s]/g, '')
  const { from = today } = parseDates(parseDates(end, today)?.said === end ? end : before, today, true) ?? {}
  return from < today && daysBetween(from, today) <= MAX_DAYS_AGO ? from : today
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
