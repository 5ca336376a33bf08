/** Tools for bills and their sums. */
import { z } from 'zod'
import { quoted } from '../assistant/wording.ts'
import { badRequest } from '../http/errors.ts'
import { billCard, billsOf, changeBill, readBill, type Bill } from '../plugins/finance/bills.ts'
import { billsAbout, spendingSummary } from '../plugins/finance/spendingSummary.ts'
import { periodOf } from '../plugins/finance/statistics.ts'
import { isPluginOn } from '../plugins/switchedPlugins.ts'
import { propose } from '../proposals/proposals.ts'
import { findOwn } from '../resources/collection.ts'
import { dayAfter, userClock } from '../userClock.ts'
import { day, time, words } from './fields.ts'
import { nameOfDay } from './nameOfDay.ts'
import { saveOnce } from './saveOnce.ts'
import { tool, type ToolResult } from './Tool.ts'

/**
 * Records, changes and sums up bills, and proposes their deletion. Bills that were created or
 * changed go through `shown`, which adds their card to the answer, and `told` words a bill the
 * same way for answers and for deletion summaries. Dates are named relative to the user's own
 * today, which comes from `userClock`.
 */
const sumOf = ({ type, amount }: Bill) => `${type === 'income' ? '收入' : '支出'} ${amount} 元`
/** Describes a bill, such as 今天「奶茶」，支出 16 元. */
const told = (bill: Bill, today: string) => {
  // Without a description the quoted part and its comma are dropped, as in 今天支出 16 元.
  const what = bill.description ? `${quoted(bill.description)}，` : ''
  return `${nameOfDay(today, bill.date)}${what}${sumOf(bill)}`
}

function shown(bill: Bill, said: string): ToolResult {
  const financeCard = billCard(bill)
  // The marker in the text holds the bill's id and marks the place of the card, whose content
  // travels beside it in `cardInText` and `result`.
  return {
    said: `${said}。\n\n[[card:finance:${bill.id}]]`,
    data: bill,
    cardInText: financeCard,
    result: { financeCard },
  }
}

/**
 * The list is a hint for whoever fills in the field; this schema doesn't reject other words.
 */
const category = words.describe(
  '支出：餐饮、交通、购物、娱乐、居住、医疗、教育、通讯、其他；收入：工资、兼职、投资、红包、其他',
)

export const createBill = tool({
  name: 'create_finance_record',
  description: '记一笔账',
  input: z.object({
    type: z.enum(['income', 'expense']),
    amount: z.number(),
    category,
    subCategory: z.string().optional(),
    description: z.string().optional(),
    date: day.optional(),
    time: time.optional(),
  }),
  run(context, { time: at, subCategory, ...input }) {
    const { world, userId } = context
    if (!isPluginOn(world, userId, 'finance')) throw badRequest('「记账」插件关着，打开以后我就能记')
    const today = userClock(world, userId).day()
    // Today stands before the spread, so a given date replaces it. `time` and `subCategory` don't
    // pass through `readBill` and are added to its result.
    const fields = { ...readBill({ date: today, ...input }), time: at, subCategory }
    const bill = saveOnce(billsOf(world), context, fields, () => fields)
    return shown(bill, `记好了，${told(bill, today)}`)
  },
})

export const updateBill = tool({
  name: 'update_finance_record',
  description: '改一笔账',
  input: z.object({
    id: z.string(),
    type: z.enum(['income', 'expense']).optional(),
    amount: z.number().optional(),
    category: category.optional(),
    description: z.string().optional(),
    date: day.optional(),
  }),
  run({ world, userId }, { id, ...changes }) {
    const known = findOwn(billsOf(world), userId, id, '账单')
    // The changes are laid over the known bill, so `changeBill` receives a whole bill even if one
    // field was given.
    const bill = changeBill(world, known, { ...known, ...changes })
    // A new category is mentioned only if the type stayed the same. Moving an expense from 餐饮 to
    // 交通 adds ，归到交通; turning it into income doesn't, as the sentence already says 收入.
    const kind = bill.category !== known.category && bill.type === known.type ? `，归到${bill.category}` : ''
    return shown(bill, `改好了，${told(bill, userClock(world, userId).day())}${kind}`)
  },
})

export const deleteBills = tool({
  name: 'delete_finance_record',
  description: '删除账单，等用户确认',
  input: z.object({ ids: z.array(z.string()).min(1).max(20) }),
  run({ world, userId, sessionId }, { ids }) {
    const today = userClock(world, userId).day()
    // All bills are looked up before anything is proposed, so an error for one id prevents the
    // whole proposal. One confirmation then covers them all.
    const operations = ids.map((billId) => {
      const bill = findOwn(billsOf(world), userId, billId, '账单')
      return { type: 'delete_finance_record', summary: `删除账单：${told(bill, today)}`, payload: { billId } }
    })
    const { id: proposalId } = propose(world, userId, { sessionId, operations })
    return { said: '账单删掉就找不回来了，你点了确认我才删。', proposalId }
  },
})

const MAX_LISTED = 50

export const tellSpending = tool({
  name: 'tell_spending',
  description: '说说这个月或一段时间的收支，或花在一件事上的钱，也列出每一笔账',
  input: z.object({ from: day.optional(), to: day.optional(), about: words.optional() }),
  run({ world, userId }, { from, to, about }) {
    const today = userClock(world, userId).day()
    // `endDate` is the day after the last one wanted: `to` 2025-03-31 gives 2025-04-01. Without
    // `from` the current month is used and `to` is ignored.
    const span = from ? { startDate: from, endDate: dayAfter(to ?? today, 1) } : periodOf('month', today)
    const bills = billsAbout(world, userId, span, about)
    // The summary is asked for the whole span; only the attached list is cut, to its last 50
    // bills.
    return { said: spendingSummary(world, userId, span, about), data: bills.slice(-MAX_LISTED) }
  },
})
