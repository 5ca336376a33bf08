/** Bills, and what they come to. */
import { z } from 'zod'
import { badRequest } from '../answers.ts'
import { changeKeptCards } from '../assistant/keptCards.ts'
import { billCard, billsOf, readBill } from '../plugins/finance/bills.ts'
import { tellMoney } from '../plugins/finance/tellMoney.ts'
import { isPluginOn } from '../plugins/switchedPlugins.ts'
import { quoted } from '../steward/wording.ts'
import { userClock } from '../userClock.ts'
import { day, time, words } from './fields.ts'
import { keepOnce } from './keepOnce.ts'
import { nameOfDay } from './nameOfDay.ts'
import { tool } from './Tool.ts'

export const createBill = tool({
  name: 'create_finance_record',
  about: '记一笔账',
  input: z.object({
    type: z.enum(['income', 'expense']),
    amount: z.number(),
    category: words,
    subCategory: z.string().optional(),
    description: z.string().optional(),
    date: day.optional(),
    time: time.optional(),
  }),
  run(asked, { time: at, subCategory, ...input }) {
    const { world, userId } = asked
    if (!isPluginOn(world, userId, 'finance')) throw badRequest('「记账」插件关着，打开以后我就能记')
    const today = userClock(world, userId).day()
    const told = { ...readBill({ date: today, ...input }), time: at, subCategory }
    const bill = keepOnce(billsOf(world), asked, told, () => told)
    const financeCard = billCard(bill)
    changeKeptCards(world, userId, bill.id, financeCard)
    const what = bill.description ? `${quoted(bill.description)}，` : ''
    const sum = `${bill.type === 'income' ? '收入' : '支出'} ${bill.amount} 元`
    return {
      said: `记好了，${nameOfDay(today, bill.date)}${what}${sum}。\n\n[[card:finance:${bill.id}]]`,
      data: bill,
      cardInText: financeCard,
      result: { financeCard },
    }
  },
})

export const tellSpending = tool({
  name: 'tell_spending',
  about: '说说一段时间的收支，或花在一件事上的钱',
  input: z.object({ name: words, startDate: day, endDate: day, about: words.optional() }),
  run: ({ world, userId }, span) => ({ said: tellMoney(world, userId, span) }),
})
