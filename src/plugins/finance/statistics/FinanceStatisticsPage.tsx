import { ChevronDown, ChevronLeft, ChevronRight } from 'lucide-react'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { useToday } from '@/core/activity/useToday'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { addMonths, monthLabel } from '@/core/text/calendarDays'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { financeApi, type FinancePeriod, type StatisticsQuery } from '@/services/financeApi'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { PluginFrame } from '../../core/PluginFrame'
import { financeQuery } from '../financeQuery'
import { FinanceFailed, FinanceLoading } from '../FinanceStates'
import { FinanceStatisticsView } from './FinanceStatisticsView'
import { MonthPickerSheet } from './MonthPickerSheet'

const PERIODS: readonly { value: FinancePeriod; label: string }[] = [
  { value: 'day', label: '日' },
  { value: 'week', label: '周' },
  { value: 'month', label: '月' },
  { value: 'year', label: '年' },
]

/** Months are strings of the form YYYY-MM, so they can be compared with < and >. */
const monthAfter = (month: string, count: number): string => addMonths(`${month}-01`, count).slice(0, 7)

/** "收支统计": statistics for the current day, week or year, or for any month. */
export function FinanceStatisticsPage() {
  const today = useToday()
  const current = today.slice(0, 7)
  const [period, setPeriod] = useState<FinancePeriod>('month')
  const [chosen, setChosen] = useState<string>()
  const month = chosen ?? current
  const query: StatisticsQuery =
    period === 'month' ? { startDate: `${month}-01`, endDate: `${monthAfter(month, 1)}-01` } : { period }
  // The day is part of the cache key, so that yesterday's numbers are never shown for today.
  const key = period === 'month' ? query : { ...query, today }
  const { data, isInitialLoading, isRefreshing, error, refresh } = useLocalFirstQuery(
    financeQuery('statistics', key, () => financeApi.getStatistics(query)),
  )
  useEffect(() => {
    if (!error) return
    appLogger.error('[Finance] Failed to fetch statistics', { error: failureText(error) })
    toast.error('统计加载失败，请重试', { id: 'statistics-failed' })
  }, [error])
  return (
    <PluginFrame title="收支统计" fallback="/p/finance">
      <div
        data-keep-clear
        className="flex flex-wrap items-center gap-2 *:grow *:basis-60 md:*:first:grow-0 md:*:last:basis-48"
      >
        <SegmentedControl ariaLabel="统计周期" options={PERIODS} value={period} onChange={setPeriod} />
        {period === 'month' && <MonthBar month={month} current={current} onChange={setChosen} />}
      </div>
      <div className="pt-1">
        {data ? (
          <FinanceStatisticsView statistics={data} />
        ) : isInitialLoading || isRefreshing ? (
          <FinanceLoading label="正在加载统计…" />
        ) : (
          <FinanceFailed title="统计加载失败" onRetry={() => void refresh({ force: true })} />
        )}
      </div>
    </PluginFrame>
  )
}

interface MonthBarProps {
  month: string
  current: string
  onChange: (month: string) => void
}

function MonthBar({ month, current, onChange }: MonthBarProps) {
  const [isPicking, setPicking] = useState(false)
  return (
    <div
      role="group"
      aria-label="统计月份"
      className="flex h-11 items-center justify-center gap-1 whitespace-nowrap md:-mr-2 md:justify-end"
    >
      <HeaderIconButton ariaLabel="上个月" onClick={() => onChange(monthAfter(month, -1))}>
        <ChevronLeft />
      </HeaderIconButton>
      <button
        type="button"
        aria-haspopup="dialog"
        onClick={() => setPicking(true)}
        className="flex h-touch items-center gap-1 rounded-inner px-2 font-semibold tabular-nums hover:bg-fill"
      >
        {monthLabel(month)}
        <ChevronDown className="size-3.5" aria-hidden />
      </button>
      <HeaderIconButton ariaLabel="下个月" disabled={month >= current} onClick={() => onChange(monthAfter(month, 1))}>
        <ChevronRight />
      </HeaderIconButton>
      {isPicking && <MonthPickerSheet value={month} onSelect={onChange} onClose={() => setPicking(false)} />}
    </div>
  )
}
