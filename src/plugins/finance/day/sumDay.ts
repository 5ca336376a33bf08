import type { FinanceRecord } from '@/services/financeApi'

const toFen = (amount: number): number => Math.round(amount * 100)

/** The totals of a day in yuan. The sums are calculated in fen, to avoid rounding errors such as 0.1 + 0.2. */
export function sumDay(records: readonly FinanceRecord[]) {
  let income = 0
  let expense = 0
  const byCategory = new Map<string, number>()
  for (const { type, amount, category } of records) {
    if (type === 'income') income += toFen(amount)
    else {
      expense += toFen(amount)
      byCategory.set(category, (byCategory.get(category) ?? 0) + toFen(amount))
    }
  }
  return {
    income: income / 100,
    expense: expense / 100,
    net: (income - expense) / 100,
    /** Expenses by category, largest first. */
    categories: [...byCategory]
      .sort(([, a], [, b]) => b - a)
      .map(([category, sum]) => ({ category, amount: sum / 100, share: sum / expense })),
  }
}
