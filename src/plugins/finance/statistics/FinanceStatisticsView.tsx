import type { FinanceStatistics } from '@/services/financeApi'
import { Surface } from '@/ui/overlays/Surface'
import { IncomeExpenseSummary, ShareBar } from '../bills/IncomeExpenseSummary'
import { formatSignedYuan, formatYuan } from '../formatYuan'

export function FinanceStatisticsView({ statistics }: { statistics: FinanceStatistics }) {
  const { totalIncome, totalExpense, netIncome, categoryBreakdown, trend } = statistics
  const shares = [...categoryBreakdown].sort((a, b) => b.amount - a.amount)
  return (
    <div className="@container">
      <Surface as="section" className="rounded-card px-5 pt-4 pb-4.5">
        <IncomeExpenseSummary income={totalIncome} expense={totalExpense} net={netIncome} netLabel="结余" />
      </Surface>
      <div className="mt-section grid gap-section @2xl:grid-cols-2 @2xl:gap-10">
        <section aria-label="收支分类占比">
          <header className="mb-4 flex flex-wrap items-baseline justify-between gap-x-3">
            <h2 className="text-sm font-semibold">收支分类占比</h2>
            <span className="text-xs text-muted-foreground">按收入与支出合计计算</span>
          </header>
          {shares.length ? (
            <ul className="grid gap-3 text-sm tabular-nums">
              {shares.map(({ category, amount, percentage }) => (
                <li key={category}>
                  <span className="mb-1 flex justify-between gap-3">
                    <span className="min-w-0 truncate">{category}</span>
                    <span className="shrink-0 text-muted-foreground">
                      {formatYuan(amount)} ({percentage}%)
                    </span>
                  </span>
                  <ShareBar share={percentage / 100} />
                </li>
              ))}
            </ul>
          ) : (
            <p className="text-sm text-muted-foreground">这个周期还没有账单</p>
          )}
        </section>
        {trend.length > 0 && (
          <section aria-label="收支趋势">
            <h2 className="mb-1.5 text-sm font-semibold">收支趋势</h2>
            <ul className="text-sm tabular-nums">
              {trend.map(({ date, income, expense }) => (
                <li
                  key={date}
                  className="flex min-h-10 flex-wrap items-center justify-end gap-x-3 border-t border-border py-1 first:border-0"
                >
                  <span className="grow whitespace-nowrap text-muted-foreground">{date}</span>
                  <span className="text-primary">
                    {income > 0 && formatSignedYuan({ type: 'income', amount: income })}
                  </span>
                  <span className="min-w-23 text-right">
                    {expense > 0 && formatSignedYuan({ type: 'expense', amount: expense })}
                  </span>
                </li>
              ))}
            </ul>
          </section>
        )}
      </div>
    </div>
  )
}
