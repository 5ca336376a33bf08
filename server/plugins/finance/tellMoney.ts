/** What the books say of some days, in words. */
import { quoted } from '../../steward/wording.ts'
import { dayText, daysBetween } from '../../userClock.ts'
import type { World } from '../../World.ts'
import { billsOf, type BillFields } from './bills.ts'
import { statisticsOf, type Span } from './statistics.ts'

interface Told extends Span {
  /** As people call these days: 3月 · 这个月 · 昨天 */
  name: string
  /** Only what was spent on it, or came in by it: a category, or a word of the description. */
  about?: string
  /** Told without it: 这个月花了多少，房租不算 */
  except?: string
  /** What came in, rather than what was spent. */
  isIncome?: boolean
  /** What is left comes first. */
  isLeft?: boolean
}

const FEW = 3

/** Whatever else is eaten was bought to be cooked. */
const IS_MEAL = /饭|餐|外卖|奶茶|咖啡|拿铁|美式|火锅|烧烤|宵|面(?!粉)|粉(?!丝)|饮料|零食|食堂|聚|吃|喝|酒|蛋糕/
/** What is bought under another name. */
const KINDS: Partial<Record<string, RegExp>> = {
  咖啡: /拿铁|美式|瑞幸|星巴克|卡布奇诺|摩卡/,
  菜: /[肉鱼虾蛋豆葱姜蒜菇笋藕]|排骨|土豆|番茄|西红柿|萝卜|[黄冬南丝苦]瓜|螺蛳/,
  烟酒: /烟|酒/,
  油钱: /加油|油费|[汽柴]油/,
  水电: /[水电]费/,
  打车: /滴滴|出租|的士|专车/,
}

export function tellMoney(
  world: World,
  userId: string,
  { name: days, about, except, isIncome, isLeft, ...span }: Told,
): string {
  const name = except ? `不算${quoted(except)}，${days}` : days
  const bills = billsOf(world)
    .all(userId)
    .filter((bill) => bill.date >= span.startDate && bill.date < span.endDate && !(except && isAbout(bill, except)))
  if (isIncome) return tellIncome(about, name, bills, span)
  if (about) return tellOf(about, name, bills, span)
  const { totalIncome, totalExpense, netIncome } = statisticsOf(bills, span)
  if (!totalIncome && !totalExpense) return `${name}还没有记账。`
  const spent = bills.filter(({ type }) => type === 'expense')
  const { categoryBreakdown } = statisticsOf(spent, span)
  const [most, second] = categoryBreakdown
  const sums = !totalIncome
    ? `${name}花了 ${totalExpense} 元`
    : isLeft
      ? `${name}${leftOf(netIncome).replace('剩下', '还剩')}：收入 ${totalIncome} 元，支出 ${totalExpense} 元`
      : `${name}收入 ${totalIncome} 元，支出 ${totalExpense} 元，${leftOf(netIncome)}`
  if (isLeft && !totalIncome) return `${sums}。收入还没有记过，说一句「工资 5000」，我就能算出还剩多少。`
  if (!most) return `${sums}。`
  if (!second) return `${sums}，都花在${most.category}上。`
  const lines = categoryBreakdown.map(
    ({ category, amount, percentage }) => `- ${category} ${amount} 元，占 ${percentage}%`,
  )
  const isLong = daysBetween(span.startDate, span.endDate) > 1
  const advice = isLong ? '，想省的话可以先从这里省' : ''
  const parts = [`${sums}。`, lines.join('\n'), `花得最多的是${most.category}${advice}。`]
  if (spent.length > FEW) {
    const { date, description, category, amount } = spent.reduce((one, other) =>
      other.amount > one.amount ? other : one,
    )
    parts.push(`最大的一笔是${dayText(date)}的${quoted(description || category)}，${amount} 元。`)
  }
  return parts.join('\n\n')
}

const leftOf = (net: number) => (net < 0 ? `多花了 ${-net} 元` : `剩下 ${net} 元`)

/** 钢琴课的学费 is meant by 课费, too. */
export const isAbout = ({ category, description = '' }: BillFields, about: string): boolean =>
  category === about ||
  description.includes(about) ||
  (about.length > 1 && Array.from(about).every((letter) => description.includes(letter))) ||
  (about === '菜' && category === '餐饮' && !IS_MEAL.test(description)) ||
  !!KINDS[about]?.test(description)

function tellOf(about: string, name: string, bills: readonly BillFields[], span: Span): string {
  const found = bills.filter((bill) => bill.type === 'expense' && isAbout(bill, about))
  const { totalExpense } = statisticsOf(found, span)
  if (!found.length) return `${name}没有记过${quoted(about)}的花销。`
  return `${name}${quoted(about)}花了 ${totalExpense} 元，一共 ${found.length} 笔。`
}

const MOST_NAMED = 6

/** Who asks what was earned gets to know what is left of it. */
function tellIncome(about: string | undefined, name: string, bills: readonly BillFields[], span: Span): string {
  const all = bills.filter(({ type }) => type === 'income')
  const own = about ? all.filter((bill) => isAbout(bill, about)) : []
  const found = own.length ? own : all
  const { totalIncome } = statisticsOf(found, span)
  if (!found.length) return `${name}没有记过收入。`
  const { totalExpense, netIncome } = statisticsOf(bills, span)
  const what = own.length ? quoted(about!) : ''
  const isAll = !own.length && totalExpense > 0
  const rest = isAll ? `支出 ${totalExpense} 元，${leftOf(netIncome)}` : `一共 ${found.length} 笔`
  const lines = found
    .slice(-MOST_NAMED)
    .map(({ description, category, amount }) => `- ${quoted(description || category)} ${amount} 元`)
  const each = found.length > 1 ? `\n\n${lines.join('\n')}` : ''
  return `${name}${what}收入 ${totalIncome} 元，${rest}。${each}`
}
