/*
 * Shows the bills of one day, today unless the user picks another, with a summary and a paged
 * list. The day determines the query, `FinanceStates` chooses between placeholder, error and
 * content, and the content gets all bills of the day at once. The summary therefore covers the
 * whole day, while `DayBills` only cuts out the current page.
 */
import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'wouter'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useToday } from '@/core/activity/useToday'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { readAllRecords, type FinanceRecord } from '@/services/financeApi'
import { Button } from '@/ui/form/Button'
import { VelmorineFinance } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'
import { ListGroup } from '@/ui/page/ListGroup'
import { PageContainer } from '@/ui/page/PageContainer'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { PluginOffNote } from '../../core/PluginOffNote'
import { usePluginOn } from '../../core/usePluginOn'
import { FinanceRecordRow } from '../bills/FinanceRecordRow'
import { openBill } from '../bills/openBill'
import { financeQuery } from '../financeQuery'
import { FinanceStates } from '../FinanceStates'
import { DailyFinanceSummary } from './DailyFinanceSummary'

/** Bills store the local date as if it were UTC, so the whole day is requested in UTC. */
const readDay = (day: string) => readAllRecords({ startDate: `${day}T00:00:00.000Z`, endDate: `${day}T23:59:59.999Z` })

/** The finance tab of the memory page: the bills of one day. */
export function DailyFinanceReport() {
  // `DayReport` is a component of its own so that its query hook doesn't run at all while the
  // plug-in is off.
  const isOn = usePluginOn('finance')
  return (
    <PageContainer maxWidth="desktop" className="@container" style={useComposerDockPadding('7rem')}>
      {isOn ? <DayReport /> : <PluginOffNote name="记账" />}
    </PageContainer>
  )
}

function DayReport() {
  const today = useToday()
  // Undefined means "today", so an untouched report moves on when `today` changes. Picking today's
  // date stores undefined too, whereas a picked earlier day stays.
  const [chosen, setChosen] = useState<string>()
  const day = chosen ?? today
  const { visible } = usePageActivity()
  // Loads nothing until the user opens this tab. After that the bills stay visible while the user swipes between tabs.
  const [isSeen, setSeen] = useState(visible)
  // Sets state during rendering, so React renders again at once with the new value. The check of
  // `isSeen` keeps this from looping, and since it is never set back to false, hiding the tab
  // doesn't undo it.
  if (visible && !isSeen) setSeen(true)
  // `isSeen` is handed to the query, which has nothing to report before the first visit. For that
  // time `isInitialLoading` is set to true below, since `FinanceStates` would otherwise take a
  // query without data that isn't loading for a failed one.
  const query = useLocalFirstQuery(financeQuery('day', { day }, () => readDay(day), isSeen))
  return (
    <>
      <div data-keep-clear className="flex flex-wrap items-center gap-2 pt-2 pb-4">
        <DatePickerField
          title="选择账单日期"
          value={day}
          onChange={(picked) => setChosen(picked === today ? undefined : picked)}
          className="h-control-sm w-auto text-sm"
        />
        {day !== today && (
          <Button variant="ghost" size="sm" onClick={() => setChosen(undefined)}>
            回到今天
          </Button>
        )}
        <Link
          href="/p/finance"
          className="ml-auto flex min-h-touch items-center gap-0.5 text-sm whitespace-nowrap text-muted-foreground hover:text-foreground"
        >
          全部账单
          <ChevronRight className="size-3.5" aria-hidden />
        </Link>
      </div>
      <FinanceStates
        query={isSeen ? query : { ...query, isInitialLoading: true }}
        loading="正在加载当天账单…"
        failed="账单加载失败"
      >
        {(records) =>
          records.length ? (
            <div className="grid items-start gap-section @2xl:grid-cols-[minmax(0,2fr)_minmax(0,3fr)] @2xl:gap-5">
              <DailyFinanceSummary records={records} />
              <DayBills key={day} records={records} />
            </div>
          ) : (
            <EmptyState
              icon={VelmorineFinance}
              title="这一天还没有账单"
              hint="在助理会话里说「早上买了杯 9.9 的瑞幸咖啡」，就能记下一笔。"
            />
          )
        }
      </FinanceStates>
    </>
  )
}

/**
 * Bills per page. A day with 41 bills has three pages, the last with one bill.
 */
const PAGE = 20

/**
 * Needs at least one record: with none, `count` would be 0 and `page` -1. The caller shows an
 * empty state in that case. It also sets the day as `key`, so another day starts on the first page
 * again.
 */
function DayBills({ records }: { records: readonly FinanceRecord[] }) {
  // The page last asked for, counted from 0. It may lie beyond the end after a refresh brings
  // fewer bills, so the code below uses `page` instead.
  const [wanted, setPage] = useState(0)
  const count = Math.ceil(records.length / PAGE)
  // If the third page (2) is open and 41 bills shrink to 40, `count` falls to 2 and `page` to 1,
  // which shows bills 21 to 40 instead of an empty list. The buttons count from `page` too, so
  // "上一页" then leads straight to the first page.
  const page = Math.min(wanted, count - 1)
  return (
    <section aria-label="当天账单">
      <h2 className="pb-2 text-sm font-semibold">当天账单</h2>
      <ListGroup>
        {records.slice(page * PAGE, (page + 1) * PAGE).map((record) => (
          <FinanceRecordRow key={record.id} record={record} onClick={() => openBill(record.id)} />
        ))}
      </ListGroup>
      {count > 1 && (
        <div className="flex items-center justify-center gap-3 pt-4 text-sm tabular-nums">
          <Button variant="secondary" size="sm" disabled={page === 0} onClick={() => setPage(page - 1)}>
            上一页
          </Button>
          {page + 1} / {count}
          <Button variant="secondary" size="sm" disabled={page === count - 1} onClick={() => setPage(page + 1)}>
            下一页
          </Button>
        </div>
      )}
    </section>
  )
}
