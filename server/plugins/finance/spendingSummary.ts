/** Describes the bills of a period in words. */
import { quoted } from '../../assistant/wording.ts'
import { nameOfDay } from '../../tools/nameOfDay.ts'
import { dayAfter, dayText, userClock } from '../../userClock.ts'
import type { World } from '../../World.ts'
import { billsOf, type Bill } from './bills.ts'
import { periodOf, statisticsOf, type Span } from './statistics.ts'

/** The name of a period: 今天 · 3月 · 2026年 · 3月9日到3月15日 */
function nameOfSpan({ startDate, endDate }: Span, today: string): string {
  const last = dayAfter(endDate, -1)
  const isWhole = (period: string) => {
    const whole = periodOf(period, startDate)
    return whole.startDate === startDate && whole.endDate === endDate
  }
  if (last === startDate) return nameOfDay(today, startDate)
  if (isWhole('month')) return `${Number(startDate.slice(5, 7))}月`
  return isWhole('year') ? `${startDate.slice(0, 4)}年` : `${dayText(startDate)}到${dayText(last)}`
}

/** `about` is a category, or a word of the description. */
export function billsAbout(world: World, userId: string, { startDate, endDate }: Span, about = ''): Bill[] {
  const isAbout = ({ category, description = '' }: Bill) => category === about || description.includes(about)
  return billsOf(world)
    .all(userId)
    .filter((bill) => bill.date >= startDate && bill.date < endDate && isAbout(bill))
}

export function spendingSummary(world: World, userId: string, span: Span, about?: string): string {
  const name = nameOfSpan(span, userClock(world, userId).day())
  const bills = billsAbout(world, userId, span, about)
  if (!bills.length) return about ? `${name}没有记过${quoted(about)}。` : `${name}还没有记账。`
  const { totalIncome, totalExpense, netIncome } = statisticsOf(bills, span)
  const left = netIncome < 0 ? `多花了 ${-netIncome} 元` : `剩下 ${netIncome} 元`
  const sums = !totalIncome
    ? `花了 ${totalExpense} 元`
    : totalExpense
      ? `收入 ${totalIncome} 元，支出 ${totalExpense} 元，${left}`
      : `收入 ${totalIncome} 元`
  const told = `${name}${about ? quoted(about) : ''}${sums}，一共 ${bills.length} 笔。`
  const spent = bills.filter(({ type }) => type === 'expense')
  const { categoryBreakdown } = statisticsOf(spent, span)
  if (about || categoryBreakdown.length < 2) return told
  const lines = categoryBreakdown.map(
    ({ category, amount, percentage }) => `- ${category} ${amount} 元，占 ${percentage}%`,
  )
  const most = spent.reduce((one, other) => (other.amount > one.amount ? other : one))
  const largest = `最大的一笔是${dayText(most.date)}的${quoted(most.description || most.category)}，${most.amount} 元。`
  return [told, lines.join('\n'), largest].join('\n\n')
}
