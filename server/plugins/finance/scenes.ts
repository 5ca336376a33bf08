/** The scene words and cards for bills in the chat. */
import { randomUUID } from 'node:crypto'
import type { ReplyWriter } from '../../assistant/ReplyWriter.ts'
import { sendReply } from '../../intents/sendReply.ts'
import type { CardMaker, Scene } from '../../scenes/Scene.ts'
import { createBill } from '../../tools/moneyTools.ts'
import { dayAfter, userClock } from '../../userClock.ts'
import { billCard, billsOf, type BillFields } from './bills.ts'
import { parseBills } from './parseBills.ts'

const keep = ({ world, turn }: ReplyWriter, fields: BillFields) => billCard(billsOf(world).insert(turn.userId, fields))
const clockOf = ({ world, turn }: ReplyWriter) => userClock(world, turn.userId)

const bill =
  (fields: Omit<BillFields, 'date'>): CardMaker =>
  (writer) => {
    const clock = clockOf(writer)
    return { card: keep(writer, { date: clock.day(), time: clock.time(), ...fields }) }
  }

export const billCards: Readonly<Record<string, CardMaker>> = {
  expense: bill({
    type: 'expense',
    amount: 32,
    category: '餐饮',
    subCategory: '午餐',
    description: '巷口牛肉面',
    location: '滨江路',
  }),
  finance: bill({ type: 'income', amount: 1234.5, category: '兼职' }),
}

const SAMPLES: readonly [category: string, description: string, amount: number][] = [
  ['餐饮', '早上的咖啡', 9.9],
  ['交通', '', 8],
  ['餐饮', '和设计组吃的砂锅', 48.5],
  ['购物', '绿萝的营养土', 26.8],
  ['通讯', '话费', 59],
  ['娱乐', '两张电影票', 90],
  ['教育', '三本书', 136.6],
]
const MAX_BILLS = 2000

export const billScenes: Readonly<Record<string, Scene>> = {
  '#finance': {
    about: '记一笔账，后面可写花了什么',
    async play(writer, words) {
      const clock = clockOf(writer)
      const coffee = { type: 'expense', amount: 18, category: '餐饮', subCategory: '咖啡', description: '热拿铁' }
      const told = parseBills(words, clock)
      const bills = told.length ? told : [{ ...coffee, date: clock.day(), time: clock.time() }]
      await sendReply(writer, { toolCalls: bills.map((input) => ({ tool: createBill, input })) }, randomUUID())
    },
  },
  '#bills': {
    about: '把账本填满，后面可写多少笔，默认 250',
    async play(writer, rest) {
      const count = Math.min(Number(rest) || 250, MAX_BILLS)
      const today = clockOf(writer).day()
      for (let at = 0; at < count; at++) {
        const date = dayAfter(today, -Math.floor((count - 1 - at) / 3))
        const [category, description, amount] = SAMPLES[at % SAMPLES.length]!
        const isPayday = at % 90 === 89
        keep(
          writer,
          isPayday
            ? { type: 'income', category: '工资', description: '工资', amount: 15_800, date }
            : { type: 'expense', category, description, amount, date },
        )
      }
      await writer.say(`记好了 ${count} 笔。`)
    },
  },
}
