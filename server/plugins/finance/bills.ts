/** The user's bills: income and expenses. */
import { Hono } from 'hono'
import { badRequest } from '../../http/errors.ts'
import { asText, readBody, readNumber } from '../../http/readRequest.ts'
import { collection, findOwn, insertOnce } from '../../resources/collection.ts'
import type { SignedIn } from '../../session.ts'
import type { Stored } from '../../storage/RecordStore.ts'
import { userClock } from '../../userClock.ts'
import type { World } from '../../World.ts'
import { periodOf, statisticsOf } from './statistics.ts'

export interface BillFields {
  clientId?: string
  type: 'income' | 'expense'
  /** In yuan. */
  amount: number
  /** The name of the category. */
  category: string
  subCategory?: string
  /** YYYY-MM-DD. It stays the same when the user travels to another time zone. */
  date: string
  /** HH:mm, if it is known. */
  time?: string
  description?: string
  location?: string
  tags?: string[]
}
export type Bill = BillFields & Stored

interface Category {
  type: string
  name: string
  icon?: string
}

export const billsOf = (world: World) => world.records.table<BillFields>('financeRecords')

/** The latest day first, and within a day the bill that was added last. */
const listBills = (world: World, userId: string): Bill[] =>
  billsOf(world)
    .all(userId)
    .reverse()
    .sort((a, b) => b.date.localeCompare(a.date))

/** The bill as a card in the chat. */
export const billCard = ({ id, type: financeType, clientId: _clientId, userId: _userId, ...bill }: Bill) => ({
  ...bill,
  type: 'finance',
  id,
  financeType,
})

const DEFAULT_CATEGORIES: Record<string, string> = {
  expense: '餐饮🍔 交通🚗 购物🛍️ 娱乐🎮 居住🏠 医疗💊 教育📚 通讯📱 其他💰',
  income: '工资💰 兼职💼 投资📈 红包🧧 其他💵',
}

const defaultCategories = (type: string): (Category & { id: string })[] =>
  (DEFAULT_CATEGORIES[type]?.split(' ') ?? []).map((text) => {
    const name = text.slice(0, 2)
    return { id: `${type}:${name}`, type, name, icon: text.slice(2) }
  })

export function financeRoutes(world: World) {
  const bills = billsOf(world)
  const categories = world.records.table<Category>('financeCategories')
  const find = (userId: string, id: string) => findOwn(bills, userId, id, '账单')

  return new Hono<SignedIn>()
    .get('/records', (c) => {
      const { startDate = '', endDate = '9999' } = c.req.query()
      // The app asks for the bills of a day with the times 00:00 to 23:59 UTC of that day, whatever the user's time
      // zone.
      const all = listBills(world, c.var.userId).filter(({ date }) => {
        const moment = `${date}T00:00:00.000Z`
        return moment >= startDate && moment <= endDate
      })
      const limit = readNumber(c, 'limit', 100, 100) || 100
      const end = (readNumber(c, 'page', 1, 100_000) || 1) * limit
      return c.json({ data: all.slice(end - limit, end), hasMore: all.length > end, total: all.length })
    })
    .post('/records', async (c) => {
      const body = await readBody<BillFields>(c)
      const { clientId } = body
      const fields = { ...readBill(body), ...(clientId && { clientId }) }
      return c.json(insertOnce(bills, c.var.userId, fields).record, 201)
    })
    .get('/records/:id', (c) => c.json(find(c.var.userId, c.req.param('id'))))
    .put('/records/:id', async (c) =>
      c.json(changeBill(world, find(c.var.userId, c.req.param('id')), await readBody<BillFields>(c))),
    )
    .delete('/records/:id', (c) => {
      bills.remove(find(c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })
    .get('/statistics', (c) => {
      const { period, startDate, endDate } = c.req.query()
      const span =
        startDate && endDate ? { startDate, endDate } : periodOf(period, userClock(world, c.var.userId).day())
      return c.json(statisticsOf(bills.all(c.var.userId), span, period === 'year'))
    })
    .get('/categories', (c) => {
      const types = c.req.query('type') ? [c.req.query('type')!] : ['expense', 'income']
      const own = categories.all(c.var.userId)
      return c.json(types.flatMap((type) => [...defaultCategories(type), ...own.filter((each) => each.type === type)]))
    })
    .route('/categories', collection<Category>(categories))
}

export function changeBill(world: World, known: Bill, body: Partial<BillFields>): Bill {
  const fields = readBill(body)
  // If the category changes, the subcategory is removed: 午餐 doesn't fit another category.
  const isSameKind = fields.category === known.category
  return billsOf(world).update(known, isSameKind ? fields : { ...fields, subCategory: '' })
}

export function readBill(body: Partial<BillFields>): BillFields {
  const { type, date, description } = body
  const amount = Number(body.amount)
  const category = asText(body.category).trim()
  if (type !== 'income' && type !== 'expense') throw badRequest('请选择收入或支出')
  if (!(amount > 0) || amount >= 1e12 || Math.abs(amount * 100 - Math.round(amount * 100)) > 1e-3)
    throw badRequest('请输入大于 0、最多两位小数的金额')
  if (!category || !/^\d{4}-\d\d-\d\d$/.test(asText(date)) || Number.isNaN(Date.parse(date!)))
    throw badRequest('请选择分类和日期')
  return { type, amount, category, date: date!, description: asText(description).trim() }
}
