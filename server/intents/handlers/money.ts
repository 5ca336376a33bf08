/** Handles messages about money: 午饭 26 · 发工资 12000 · 这个月花了多少 */
import { billsOf, type BillFields } from '../../plugins/finance/bills.ts'
import { categoryIn } from '../../plugins/finance/categoryIn.ts'
import { normalizeAmounts } from '../../plugins/finance/parseAmounts.ts'
import { parseBills } from '../../plugins/finance/parseBills.ts'
import { createBill, tellSpending, updateBill } from '../../tools/moneyTools.ts'
import { createTodo } from '../../tools/todoTools.ts'
import type { MessageContext } from '../MessageContext.ts'
import { parseDateTime } from '../parsing/parseDateTime.ts'
import { parsePeriod } from '../parsing/parsePeriod.ts'
import { questionReply, toolReply, type Reply } from '../Reply.ts'

const IS_QUESTION = /[?？]$|多少/

/** The bill of the same day that a message corrects. After 晚饭 45, these do: 晚饭是 54 · 晚饭 54 不是 45 */
function correctedBill({ world, userId, text }: MessageContext, { description, amount, date }: BillFields) {
  const words = normalizeAmounts(text).replaceAll(' ', '')
  const [, denied] = /不是([\d.]+)元/.exec(words) ?? []
  const isMeant = (bill: BillFields) =>
    denied
      ? bill.description === description && bill.amount === Number(denied)
      : bill.description !== '' && words.includes(`${bill.description}是${amount}元`)
  return billsOf(world)
    .all(userId)
    .filter((bill) => bill.date === date && isMeant(bill))
    .at(-1)
}

export function handleBill(context: MessageContext): Reply | undefined {
  const { text, clock, today } = context
  // A question isn't a bill: 5000 元存三年，利息是多少？
  if (IS_QUESTION.test(text)) return undefined
  const bills = parseBills(text, clock)
  const [first, ...others] = bills
  if (!first) return questionReply('花了多少？')
  const known = others.length ? undefined : correctedBill(context, first)
  if (known) return toolReply(updateBill, { id: known.id, amount: first.amount })
  const { time } = parseDateTime(text, clock)
  return {
    toolCalls: bills.map((bill) =>
      // A payment on a later day is a plan: 后天交房租 3200
      bill.date > today
        ? { tool: createTodo, input: { title: `${bill.description} ${bill.amount} 元`, date: bill.date, time } }
        : { tool: createBill, input: bill },
    ),
  }
}

export function handleSpendingQuestion({ world, userId, text, clock }: MessageContext): Reply {
  const { from, to, rest } = parsePeriod(text, clock) ?? { rest: text }
  // The user may ask about the description of an existing bill, such as 奶茶, or about a category, such as 餐饮.
  const known = billsOf(world)
    .all(userId)
    .find(({ description = '' }) => description.length > 1 && rest.includes(description))
  const about = known?.description ?? categoryIn(rest)
  return toolReply(tellSpending, { from, to, about })
}
