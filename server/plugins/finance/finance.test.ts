import { createTestServer } from '../../testServer.ts'
import { billsOf } from './bills.ts'
import { parseBills } from './parseBills.ts'
import { periodOf, statisticsOf } from './statistics.ts'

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

test('a bill is found on its day only, and a repeated request adds no second one', async () => {
  const { call } = await start()
  await call('POST', '/records', { ...lunch, clientId: 'a' })
  await call('POST', '/records', { ...lunch, clientId: 'a' })
  const on = async (day: string) =>
    (await call('GET', `/records?startDate=${day}T00:00:00.000Z&endDate=${day}T23:59:59.999Z`)).data.data.length
  expect([await on('2026-03-11'), await on('2026-03-12'), await on('2026-03-13')]).toEqual([0, 1, 0])
})

test('a bill loses its subcategory when its category changes', async () => {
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
])('a bill with %o is refused', async (wrong) => {
  const { call } = await start()
  expect((await call('POST', '/records', { ...lunch, ...wrong })).status).toBe(400)
  expect((await call('GET', '/records')).data.data).toEqual([])
})

test('sums are exact, and include only the bills of the period', () => {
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
const [today, yesterday] = ['2026-03-12', '2026-03-11']
test.each([
  ['午饭 26', ['expense', 26, '餐饮', '午饭', today]],
  ['给奶奶买毛衣 200', ['expense', 200, '购物', '给奶奶买毛衣', today]],
  ['看牙花了 680，肉疼', ['expense', 680, '医疗', '看牙', today]],
  ['早上买了杯 9.9 的瑞幸咖啡', ['expense', 9.9, '餐饮', '瑞幸咖啡', today]],
  ['昨天打车花了三十二块', ['expense', 32, '交通', '打车', yesterday]],
  ['周一打车 30', ['expense', 30, '交通', '打车', '2026-03-09']],
  ['打车 30，3月5日', ['expense', 30, '交通', '打车', '2026-03-05']],
  ['打车 30，周一报销', ['expense', 30, '交通', '打车', today]],
  ['打车花了 30，周一打的', ['expense', 30, '交通', '打车', '2026-03-09']],
  ['买了明天的车票 230', ['expense', 230, '交通', '车票', today]],
  ['端午买粽子 60', ['expense', 60, '购物', '粽子', today]],
  ['理发一百二', ['expense', 120, '其他', '理发', today]],
  ['晚饭花了498日元', ['expense', 498, '餐饮', '晚饭', today]],
  ['给想想买了台电脑，6，999 元', ['expense', 6999, '购物', '电脑', today]],
  ['给妈妈发了 200 元红包', ['expense', 200, '红包', '红包', today]],
  ['收到 120 元红包', ['income', 120, '红包', '红包', today]],
  ['年终奖发了 1.2 万', ['income', 12_000, '工资', '年终奖', today]],
  ['去了趟菜市场，排骨 45，青菜 8，一共 53', ['expense', 53, '餐饮', '排骨', today]],
  [
    '昨天午饭吃了 25 块，奶茶喝了两块五',
    ['expense', 25, '餐饮', '午饭', yesterday],
    ['expense', 2.5, '餐饮', '奶茶', yesterday],
  ],
  ['早饭8 午饭26', ['expense', 8, '餐饮', '早饭', today], ['expense', 26, '餐饮', '午饭', today]],
  ['工资 8000，房租交了三千五', ['income', 8000, '工资', '工资', today], ['expense', 3500, '居住', '房租', today]],
  ['买了两块豆腐、3 斤苹果，12:30 到家'],
])('%s', (said, ...bills) =>
  expect(parseBills(said, clock)).toEqual(
    bills.map(([type, amount, category, name, date]) => ({
      type,
      amount,
      category,
      description: expect.stringContaining(String(name)),
      date,
    })),
  ),
)

test('a very long text is not searched for amounts, so that nobody has to wait for it', () =>
  expect(parseBills(`买了${'1'.repeat(200_000)}`, clock)).toEqual([]))
