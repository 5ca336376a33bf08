/** What the books say of some days, in words. */
import { quoted } from '../../steward/wording.ts'
import { dayText, daysBetween } from '../../userClock.ts'
import type { World } from '../../World.ts'
import { billsOf, type BillFields } from './bills.ts'
import { statisticsOf, type Span } from './statistics.ts'

interface Told extends Span {
  /** As people call these days: 3月 · 这个月 · 昨天 */
  name: string
  /** Only what was spent on it: a category, or a word of the description. */
  about?: string
}

const FEW = 3

/** What is bought under another name. */
const KINDS: Partial<Record<string, RegExp>> = {
  咖啡: /拿铁|美式|瑞幸|星巴克|卡布奇诺|摩卡/,
  菜: /[肉鱼虾蛋]|排骨|豆腐|土豆|番茄/,
  打车: /滴滴|出租|的士|专车/,
}

export function tellMoney(world: World, userId: string, { name, about, ...span }: Told): string {
  const bills = billsOf(world)
    .all(userId)
    .filter(({ date }) => date >= span.startDate && date < span.endDate)
  if (about) return tellOf(about, name, bills, span)
  const { totalIncome, totalExpense } = statisticsOf(bills, span)
  if (!totalIncome && !totalExpense) return `${name}还没有记账。`
  const spent = bills.filter(({ type }) => type === 'expense')
  const { categoryBreakdown } = statisticsOf(spent, span)
  const [most, second] = categoryBreakdown
  const sums = totalIncome ? `${name}收入 ${totalIncome} 元，支出 ${totalExpense} 元` : `${name}花了 ${totalExpense} 元`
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

function tellOf(about: string, name: string, bills: readonly BillFields[], span: Span): string {
  const isIncome = about === '收入'
  const isAbout = ({ type, category, description = '' }: BillFields) =>
    isIncome
      ? type === 'income'
      : type === 'expense' && (category === about || description.includes(about) || !!KINDS[about]?.test(description))
  const found = bills.filter(isAbout)
  const { totalIncome, totalExpense } = statisticsOf(found, span)
  if (!found.length) return `${name}没有记过${isIncome ? '收入' : `${quoted(about)}的花销`}。`
  const sum = isIncome ? `收入 ${totalIncome}` : `${quoted(about)}花了 ${totalExpense}`
  return `${name}${sum} 元，一共 ${found.length} 笔。`
}
