import { dayAfter, type UserClock } from '../../userClock.ts'
import type { BillFields } from './bills.ts'

/** "3 块豆腐" is no price, and "2026 的日历" neither. */
const PRICE =
  /\d+(?:\.\d{1,2})?\s*(?:元|块钱|块(?=[，。,.!！\s]|$))|[杯份个张本斤件双盒瓶束只条包碗顿]\s*\d+(?:\.\d{1,2})?\s*的/

const PAID = /买|花了|付了|交了|吃了|喝了|点了|打车|充了|收到|发了|赚了|报销|退款/

/** Money that changed hands, with its sum: 早上买了杯 9.9 的瑞幸咖啡 · 打车花了 32 块 · 收到 120 元红包 */
export const TOLD_BILL = new RegExp(`^((?!.*[?？])(?=.*(?:${PAID.source}))(?=.*(?:${PRICE.source})).{4,80})$`, 's')

const INCOME = /收到|发了|赚了|报销|退款/

/** The first that fits. */
const CATEGORIES: readonly [RegExp, string][] = [
  [/工资|薪水/, '工资'],
  [/红包/, '红包'],
  [/兼职|稿费|外快/, '兼职'],
  [/基金|股票|理财/, '投资'],
  [/咖啡|奶茶|早饭|早餐|午饭|午餐|晚饭|晚餐|外卖|火锅|面|餐|吃|喝|水果|零食|饭/, '餐饮'],
  [/打车|地铁|公交|高铁|车票|机票|加油|停车/, '交通'],
  [/电影|游戏|演出|门票/, '娱乐'],
  [/房租|水费|电费|燃气|物业/, '居住'],
  [/药|医院|挂号|体检/, '医疗'],
  [/书|课|学费/, '教育'],
  [/话费|流量|宽带/, '通讯'],
]

/** A sentence as an entry of the books. */
export function readToldBill(words: string, clock: UserClock): BillFields {
  const [whole = ''] = PRICE.exec(words) ?? []
  const type = INCOME.test(words) ? 'income' : 'expense'
  const category = CATEGORIES.find(([pattern]) => pattern.test(words))?.[1]
  const isOther = type === 'income' && !['工资', '红包', '兼职', '投资'].includes(category ?? '')
  const behind = words.slice(words.indexOf(whole) + whole.length)
  const description = (whole.endsWith('的') ? behind : words).replace(/[，。,.!！\s]+$/, '').trim()
  const back = words.includes('前天') ? 2 : /昨天|昨晚/.test(words) ? 1 : 0
  return {
    type,
    amount: Number(/[\d.]+/.exec(whole)?.[0]),
    category: isOther || !category ? (type === 'expense' ? '购物' : '其他') : category,
    description,
    date: dayAfter(clock.day(), -back),
    // "This morning" says when it was not.
    ...(!/早|上午|中午|下午|晚|昨|前天/.test(words) && { time: clock.time() }),
  }
}
