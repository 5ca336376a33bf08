import { dayAfter, mondayOf } from '../../userClock.ts'
import type { BillFields } from './bills.ts'

/** `endDate` is the day after the last day of the period. */
export interface Span {
  startDate: string
  endDate: string
}

/** The day, week, month or year in which a day lies. */
export function periodOf(period: string | undefined, today: string): Span {
  const [year, month] = today.split('-').map(Number) as [number, number]
  const firstOf = (monthIndex: number) => new Date(Date.UTC(year, monthIndex, 1)).toISOString().slice(0, 10)
  if (period === 'day') return { startDate: today, endDate: dayAfter(today, 1) }
  if (period === 'year') return { startDate: firstOf(0), endDate: firstOf(12) }
  if (period !== 'week') return { startDate: firstOf(month - 1), endDate: firstOf(month) }
  const startDate = mondayOf(today)
  return { startDate, endDate: dayAfter(startDate, 7) }
}

const fen = ({ amount }: { amount: number }): number => Math.round(amount * 100)

const stepLabel = (step: string): string => {
  const [, month, day] = step.split('-').map(Number)
  return day ? `${month}月${day}日` : `${month}月`
}

/** Adds up fen (1/100 yuan), because sums of yuan would end in 0.30000000000000004. */
export function statisticsOf(bills: readonly BillFields[], { startDate, endDate }: Span, isByMonth = false) {
  const within = bills.filter(({ date }) => date >= startDate && date < endDate)
  const steps = new Map<string, { income: number; expense: number }>()
  const categories = new Map<string, number>()
  const total = { income: 0, expense: 0 }
  for (const bill of within) {
    const step = bill.date.slice(0, isByMonth ? 7 : 10)
    const sums = steps.get(step) ?? { income: 0, expense: 0 }
    steps.set(step, sums)
    sums[bill.type] += fen(bill)
    total[bill.type] += fen(bill)
    categories.set(bill.category, (categories.get(bill.category) ?? 0) + fen(bill))
  }
  const all = total.income + total.expense
  return {
    totalIncome: total.income / 100,
    totalExpense: total.expense / 100,
    netIncome: (total.income - total.expense) / 100,
    categoryBreakdown: [...categories]
      .sort(([, a], [, b]) => b - a)
      .map(([category, sum]) => ({ category, amount: sum / 100, percentage: Math.round((sum / all) * 1000) / 10 })),
    trend: [...steps]
      .sort(([a], [b]) => a.localeCompare(b))
      .map(([step, { income, expense }]) => ({
        date: stepLabel(step),
        income: income / 100,
        expense: expense / 100,
      })),
  }
}
