/*
 * Shows the loaded bills in steps, narrowed by type and text. Filtering happens in memory on each
 * render, so typing sends no request from here. Opening a bill first writes the filter, the number
 * of visible bills and the scroll position to the current history entry. When the list is mounted
 * again on that entry, it starts from these values and scrolls back once the bills are there.
 */
import { Plus } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import type { LocalFirstQueryState } from '@/localdata/queryCache/LocalFirstView'
import type { FinanceRecord } from '@/services/financeApi'
import { Button } from '@/ui/form/Button'
import { VelmorineFinance } from '@/ui/icons/brandIcons'
import { nearestScroller } from '@/ui/layout/nearScroller'
import { EmptyState } from '@/ui/page/EmptyState'
import { SearchField } from '@/ui/page/SearchField'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { FinanceStates } from '../FinanceStates'
import { DayGroupedRecords } from './DayGroupedRecords'
import { findBills, isFiltering, type BillFilter } from './findBills'
import { openBill } from './openBill'

/**
 * The number of bills shown at first and added by each press of the button. With 70 matches the
 * list shows 30, then 60, then all 70, and the button disappears.
 */
const STEP = 30
/**
 * Also passed to `find` to clear the filter. It has to set every field of `BillFilter`, because
 * `find` keeps the fields that it isn't given.
 */
const ALL: BillFilter = { type: 'all', text: '' }

const TYPES = [
  { value: 'all', label: '全部' },
  { value: 'expense', label: '支出' },
  { value: 'income', label: '收入' },
] as const

type Books = LocalFirstQueryState<{ records: FinanceRecord[] }>

/**
 * `count` is stored along with `top` because a list cut back to the first 30 bills could be too
 * short to scroll that far.
 */
interface ListState {
  filter: BillFilter
  count: number
  top: number
}

/**
 * While a bill is open, the filter and the scroll position are stored in the list's history entry. So "back" restores
 * them, but a new visit starts with the whole list.
 */
const readListState = () => (window.history.state as { bills?: ListState } | null)?.bills
/**
 * Other keys in the entry's state are kept. Without an argument `bills` becomes undefined, which
 * reads as "nothing stored". Neither the URL nor the number of history entries changes.
 */
const saveListState = (bills?: ListState) =>
  window.history.replaceState({ ...(window.history.state as object | null), bills }, '')

/** All bills grouped by day, with a search that filters while the user types. */
export function BillList({ books }: { books: Books }) {
  // Read once, when the list is mounted. Clearing the stored state later doesn't affect `left`.
  const [left] = useState(readListState)
  const [filter, setFilter] = useState(left?.filter ?? ALL)
  const [count, setCount] = useState(left?.count ?? STEP)
  const list = useRef<HTMLElement>(null)
  // A boolean rather than the data itself, so that a refresh with new bills doesn't run the effect
  // again and pull the user back to the old position.
  const hasBooks = !!books.data
  useLayoutEffect(() => {
    // Before the bills are rendered there is nothing to scroll to. A layout effect runs before the
    // browser paints, so the list isn't seen at the top first.
    if (hasBooks && left) nearestScroller(list.current!)?.scrollTo({ top: left.top })
  }, [hasBooks, left])
  const open = (id: string) => {
    // Must come before `openBill`: after the navigation, the current history entry would no longer
    // be the list's.
    saveListState({ filter, count, top: nearestScroller(list.current!)?.scrollTop ?? 0 })
    openBill(id)
  }
  // Merges the changes into the filter and goes back to the first step, so a new search doesn't
  // inherit a long list from the previous one.
  const find = (changes: Partial<BillFilter>) => {
    setFilter((now) => ({ ...now, ...changes }))
    setCount(STEP)
    // Removes the stored state. Otherwise a reload would restore the old filter.
    if (readListState()) saveListState()
  }
  // Empty while nothing is loaded, but `FinanceStates` calls its child only when there is data, so
  // "还没有账单" doesn't appear during loading.
  const found = findBills(books.data?.records ?? [], filter)
  return (
    <section ref={list} aria-label="账单记录" className="min-w-0">
      <div className="mb-5 grid gap-3">
        <div className="flex items-baseline justify-between gap-3">
          <h2 className="text-sm font-semibold">账单记录</h2>
          {books.data && (
            <span role="status" className="text-xs text-muted-foreground tabular-nums">
              共 {found.length} 笔{isFiltering(filter) ? '匹配记录' : '记录'}
            </span>
          )}
        </div>
        <SearchField
          aria-label="搜索全部账单"
          placeholder="搜索分类、备注、金额或日期"
          value={filter.text}
          onChange={(text) => find({ text })}
        />
        <SegmentedControl
          ariaLabel="收支类型"
          options={TYPES}
          value={filter.type}
          onChange={(type) => find({ type })}
        />
      </div>
      <FinanceStates query={books} loading="正在整理账单…" failed="账单加载失败，请重试" retry="重新加载">
        {() =>
          found.length ? (
            <>
              <DayGroupedRecords records={found.slice(0, count)} onSelect={open} />
              {found.length > count && (
                <Button variant="secondary" className="mt-5 w-full" onClick={() => setCount(count + STEP)}>
                  显示更多记录
                </Button>
              )}
            </>
          ) : isFiltering(filter) ? (
            <EmptyState
              icon={VelmorineFinance}
              title="没有匹配的账单"
              action={
                <Button variant="secondary" onClick={() => find(ALL)}>
                  清除筛选
                </Button>
              }
            />
          ) : (
            <EmptyState
              icon={VelmorineFinance}
              title="还没有账单"
              action={
                <Button onClick={() => appRouter.push('/p/finance/create')}>
                  <Plus className="size-4" aria-hidden />
                  记一笔
                </Button>
              }
            />
          )
        }
      </FinanceStates>
    </section>
  )
}
