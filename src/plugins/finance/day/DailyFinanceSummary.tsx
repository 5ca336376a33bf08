import type { FinanceRecord } from '@/services/financeApi'
import { Surface } from '@/ui/overlays/Surface'
import { IncomeExpenseSummary, ShareBar } from '../bills/IncomeExpenseSummary'
import { formatYuan } from '../formatYuan'
import { sumDay } from './sumDay'

const MAX_CATEGORIES = 4

/** The totals of a day, with its main categories and a one-sentence summary. */
export function DailyFinanceSummary({ records }: { records: readonly FinanceRecord[] }) {
  const { income, expense, net, categories } = sumDay(records)
  const [top] = categories
  return (
    <Surface as="section" aria-label="每日收支报告" className="rounded-card px-5 pt-4 pb-4.5">
      <h2 className="mb-3 text-sm font-semibold">每日收支报告</h2>
      <IncomeExpenseSummary income={income} expense={expense} net={net} showComparison />
      {categories.length > 1 && (
        <>
          <h3 className="mt-5 mb-3 text-sm font-semibold">主要支出分类</h3>
          <ul className="grid gap-3 text-sm tabular-nums">
            {categories.slice(0, MAX_CATEGORIES).map(({ category, amount, share }) => (
              <li key={category}>
                <span className="mb-1 flex justify-between gap-3">
                  <span className="min-w-0 truncate">{category}</span>
                  <span className="shrink-0 text-muted-foreground">{formatYuan(amount)}</span>
                </span>
                <ShareBar share={share} />
              </li>
            ))}
          </ul>
        </>
      )}
      <p className="mt-4.5 border-t border-border pt-3.5 text-sm wrap-anywhere break-keep text-muted-foreground">
        {`当天共 ${records.length} 笔记录，${top ? `支出最多的是${top.category}（${formatYuan(top.amount)}）` : '均为收入'}。`}
      </p>
    </Surface>
  )
}
