import { dayAfter, type UserClock } from '../../userClock.ts'
import type { BillFields } from './bills.ts'

/** "3 块豆腐" is no price, and "2026 的日历" neither. */
const PRICE =
  /\d+(?:\.\d{1,2})?\s*(?:元|块钱|块(?=[，。,.!！\s]|$))|[杯份个张本斤件双盒瓶束只条包碗顿]\s*\d+(?:\.\d{1,2})?\s*的/

/** "想买" is a wish, "给想想买了件衣服" a purchase. */
const PAID =
  /(?<!(?:想要?|准备|打算)(?:花 ?\d[^,，。]*)?)买|买[了到]|花了|付了|交了|吃了|喝了|点了|打车|充了|收到|发了|赚了|报销|退款/

/**
 * Money that changed hands, with its sum: 早上买了杯 9.9 的瑞幸咖啡 · 打车花了 32 块 · 收到 120 元红包
 * The length comes first: a long text would be searched for minutes, and nobody else be answered.
 */
export const TOLD_BILL = new RegExp(
  `^(?=.{4,80}$)((?!.*(?:[?？]|吗$))(?=.*(?:${PAID.source}))(?=.*(?:${PRICE.source})).*)$`,
  's',
)

/** "发了工资" comes in, "给妈妈发了红包" goes out. */
const INCOME = /收到|赚了|报销|退款|给我.*发了|^(?!.*(?:给|红包)).*发了/s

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

const categoryOf = (words: string) => CATEGORIES.find(([pattern]) => pattern.test(words))?.[1]

/** A sentence as entries of the books: 午饭吃了 25 块，奶茶喝了 12 块 */
export function readToldBills(words: string, clock: UserClock): BillFields[] {
  const parts: string[] = []
  // "6,999 元" is one sum.
  const plain = words.replace(/(?<=(?<![\d.])\d{1,3})[,，](?=\d{3}(?!\d))/g, '')
  for (const clause of plain.split(/(?<=[，。,;；！!\n])/)) {
    // "原价 20 元" tells more of the same.
    const isOther = PRICE.test(parts.at(-1) ?? '') && PRICE.test(clause) && (PAID.test(clause) || categoryOf(clause))
    if (isOther || !parts.length) parts.push(clause)
    else parts.push(parts.pop() + clause)
  }
  const back = words.includes('前天') ? 2 : /昨天|昨晚/.test(words) ? 1 : 0
  const date = dayAfter(clock.day(), -back)
  // "This morning" says when it was not.
  const time = /早|上午|中午|下午|晚|昨|前天/.test(words) ? undefined : clock.time()
  return parts.map((part) => ({ ...readPart(part), date, ...(time && { time }) }))
}

function readPart(words: string): Omit<BillFields, 'date'> {
  const [whole = ''] = PRICE.exec(words) ?? []
  const type = INCOME.test(words) ? 'income' : 'expense'
  const category = categoryOf(words)
  const isOther = type === 'income' && !['工资', '红包', '兼职', '投资'].includes(category ?? '')
  const behind = words.slice(words.indexOf(whole) + whole.length)
  const description = (whole.endsWith('的') ? behind : words).replace(/[，。,.!！\s]+$/, '').trim()
  return {
    type,
    amount: Number(/[\d.]+/.exec(whole)?.[0]),
    category: isOther || !category ? (type === 'expense' ? '购物' : '其他') : category,
    description,
  }
}
