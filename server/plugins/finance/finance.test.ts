import { createTestServer } from '../../testServer.ts'
import { billsOf } from './bills.ts'
import { statisticsOf, periodOf } from './statistics.ts'
import { readToldBills } from './toldBill.ts'

async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  const call = async (method: string, path: string, body?: object) => {
    const response = await server.fetch(`http://127.0.0.1/api/finance${path}`, {
      method,
      body: body && JSON.stringify(body),
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    })
    return { status: response.status, data: await response.json() }
  }
  return { server, user, call }
}

const lunch = { type: 'expense', amount: 48.5, category: '餐饮', description: '砂锅', date: '2026-03-12' }

test('a bill is found on its day and on no other, and a lost answer makes no second one', async () => {
  const { call } = await start()
  await call('POST', '/records', { ...lunch, clientId: 'a' })
  await call('POST', '/records', { ...lunch, clientId: 'a' })
  const on = async (day: string) =>
    (await call('GET', `/records?startDate=${day}T00:00:00.000Z&endDate=${day}T23:59:59.999Z`)).data.data.length
  expect([await on('2026-03-11'), await on('2026-03-12'), await on('2026-03-13')]).toEqual([0, 1, 0])
})

test('lunch that turns out to be a taxi is no lunch any more', async () => {
  const { server, user, call } = await start()
  const bill = { ...lunch, type: 'expense', subCategory: '午餐', time: '12:10' } as const
  const { id } = billsOf(server.world).insert(user.id, bill)
  expect((await call('PUT', `/records/${id}`, { ...lunch, amount: 50 })).data).toMatchObject({ subCategory: '午餐' })
  const { data } = await call('PUT', `/records/${id}`, { ...lunch, category: '交通' })
  expect(data).toMatchObject({ category: '交通', subCategory: '', time: '12:10' })
})

test.each([
  { amount: 0 },
  { amount: -3 },
  { amount: 12.345 },
  { amount: 'x' },
  { type: 'gift' },
  { category: ' ' },
  { date: '2026-13-40' },
])('no bill with %o', async (wrong) => {
  const { call } = await start()
  expect((await call('POST', '/records', { ...lunch, ...wrong })).status).toBe(400)
  expect((await call('GET', '/records')).data.data).toEqual([])
})

test('sums are exact, and hold what lies within the period', () => {
  const bill = (date: string, amount: number, type: 'income' | 'expense' = 'expense') => ({
    type,
    amount,
    category: type === 'income' ? '工资' : '餐饮',
    date,
  })
  const bills = [bill('2026-02-28', 9), bill('2026-03-01', 0.1), bill('2026-03-31', 0.2), bill('2026-04-01', 9)]
  const march = periodOf('month', '2026-03-12')
  expect(statisticsOf([...bills, bill('2026-03-31', 1, 'income')], march)).toEqual({
    totalIncome: 1,
    totalExpense: 0.3,
    netIncome: 0.7,
    categoryBreakdown: [
      { category: '工资', amount: 1, percentage: 76.9 },
      { category: '餐饮', amount: 0.3, percentage: 23.1 },
    ],
    trend: [
      { date: '3月1日', income: 0, expense: 0.1 },
      { date: '3月31日', income: 1, expense: 0.2 },
    ],
  })
  expect(periodOf('week', '2026-03-01')).toEqual({ startDate: '2026-02-23', endDate: '2026-03-02' })
  expect(periodOf('year', '2026-12-31')).toEqual({ startDate: '2026-01-01', endDate: '2027-01-01' })
})

const clock = { day: () => '2026-03-12', time: () => '21:08', at: () => 0 }
test.each([
  ['午饭 26', { amount: 26, category: '餐饮', description: '午饭' }],
  ['早上买了杯 9.9 的瑞幸咖啡', { amount: 9.9, category: '餐饮', description: '瑞幸咖啡', date: '2026-03-12' }],
  ['昨天打车花了三十二块', { amount: 32, category: '交通', description: '打车', date: '2026-03-11' }],
  ['28号交了房租 3500', { amount: 3500, category: '居住', date: '2026-02-28' }],
  ['收到 120 元红包', { type: 'income', amount: 120, category: '红包', time: '21:08' }],
  ['买了个 59 元的插座。', { type: 'expense', amount: 59, category: '购物', description: '插座' }],
  ['给妈妈发了 200 元红包', { type: 'expense', amount: 200, category: '红包' }],
  ['今天发了工资 12,000 元', { type: 'income', amount: 12000, category: '工资' }],
  ['给想想买了台电脑，6，999 元', { amount: 6999, category: '购物' }],
  [
    '昨天午饭吃了 25 块，奶茶喝了两块五',
    { amount: 25, description: '午饭', date: '2026-03-11' },
    { amount: 2.5, description: '奶茶', date: '2026-03-11' },
  ],
  ['早饭8 午饭26', { amount: 8 }, { amount: 26 }],
  ['买了双鞋花了 300 元，原价 500 元', { amount: 300, category: '购物' }],
])('%s', (words, ...expected) => expect(readToldBills(words, clock)).toMatchObject(expected))

test.each([
  '买了 3 块豆腐',
  '我买的咖啡 9.9 元贵吗？',
  '500 元的耳机值得买吗',
  '准备花 200 元买个键盘',
  '今天走了 3 公里',
  '买了 2026 的日历',
  '体重 65',
  '花了 2 小时 30 分',
  '同事请我吃饭花了 200 元',
  '差点花了 500 块',
  '午饭 12:30',
])('%s is no bill', (words) => expect(readToldBills(words, clock)).toEqual([]))

test('nobody waits for a long text to be searched for a price', () =>
  expect(readToldBills(`买了${'1'.repeat(200_000)}`, clock)).toEqual([]))
