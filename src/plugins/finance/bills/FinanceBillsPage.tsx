/*
 * The page with all bills and the month's totals. One query loads both, and its state drives the
 * summary card, its skeleton and `BillList`, so they appear together. The totals come from the
 * statistics request and not from the listed bills, so searching in the list doesn't change them.
 */
import { ChartPie, Plus } from 'lucide-react'
import { useToday } from '@/core/activity/useToday'
import { copyResultFlags } from '@/core/http/localFallback'
import { appRouter } from '@/core/navigation/appRouter'
import { monthLabel } from '@/core/text/calendarDays'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { financeApi, readAllRecords, type FinanceStatistics } from '@/services/financeApi'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { Skeleton } from '@/ui/page/Skeleton'
import { PluginFrame } from '../../core/PluginFrame'
import { financeQuery } from '../financeQuery'
import { BillList } from './BillList'
import { IncomeExpenseSummary } from './IncomeExpenseSummary'

/**
 * The requests run one after the other, and if either fails the whole result fails. The page
 * therefore never gets bills without totals from here.
 */
async function readBooks() {
  const records = await readAllRecords()
  const statistics = await financeApi.getStatistics({ period: 'month' })
  return copyResultFlags(records, { records, statistics })
}

/** "全部账单": all bills, and the totals of the current month. */
export function FinanceBillsPage() {
  // For example '2026-03' from '2026-03-12'. It is a parameter of the query and the label of the
  // summary card, but `readBooks` itself doesn't receive it.
  const month = useToday().slice(0, 7)
  const books = useLocalFirstQuery(financeQuery('books', { month }, readBooks))
  // The same condition under which `FinanceStates` shows its placeholder, so both columns load
  // side by side. If loading fails without any data, neither card nor skeleton is shown and the
  // grid classes are dropped, which leaves the full width to the error. A refresh with data keeps
  // the card.
  const isComing = !books.data && (books.isInitialLoading || books.isRefreshing)
  return (
    <PluginFrame
      title="全部账单"
      fallback="/"
      actions={
        <>
          <HeaderIconButton
            ariaLabel="收支统计"
            title="收支统计"
            onClick={() => appRouter.push('/p/finance/statistics')}
          >
            <ChartPie />
          </HeaderIconButton>
          <HeaderIconButton ariaLabel="记一笔" title="记一笔" onClick={() => appRouter.push('/p/finance/create')}>
            <Plus />
          </HeaderIconButton>
        </>
      }
    >
      <div className="@container">
        <div
          className={cn(
            (books.data || isComing) &&
              'grid items-start gap-section @2xl:grid-cols-[minmax(0,2fr)_minmax(0,3fr)] @2xl:gap-5',
          )}
        >
          {books.data && <MonthSummaryCard month={month} statistics={books.data.statistics} />}
          {isComing && <Skeleton className="h-48 rounded-card" />}
          <BillList books={books} />
        </div>
      </div>
    </PluginFrame>
  )
}

/**
 * Passes on the net amount from the statistics instead of calculating it from income and expenses.
 */
const MonthSummaryCard = ({ month, statistics }: { month: string; statistics: FinanceStatistics }) => (
  <Surface as="section" aria-label="本月收支" className="rounded-card px-5 pt-4 pb-4.5">
    <header className="mb-3 flex items-baseline justify-between gap-3">
      <h2 className="text-sm font-semibold">本月收支</h2>
      <span className="text-xs text-muted-foreground tabular-nums">{monthLabel(month)}</span>
    </header>
    <IncomeExpenseSummary
      income={statistics.totalIncome}
      expense={statistics.totalExpense}
      net={statistics.netIncome}
      netLabel="结余"
    />
  </Surface>
)
