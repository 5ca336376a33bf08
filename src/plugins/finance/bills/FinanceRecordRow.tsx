/*
 * One bill as a button that fills the width of its list: icon, category with an optional note, and
 * signed amount. The row doesn't navigate itself; what a click does is up to the list that renders
 * it.
 */
import { ChevronRight } from 'lucide-react'
import type { FinanceRecord } from '@/services/financeApi'
import { cn } from '@/ui/cn'
import { FinanceCategoryIcon } from '../FinanceCategoryIcon'
import { formatSignedYuan } from '../formatYuan'

interface FinanceRecordRowProps {
  record: FinanceRecord
  onClick: () => void
}

/**
 * The line above a row is hidden for the first child, so rows must be direct siblings: in a
 * wrapper of its own, each would count as the first. The line starts at 15.5 spacing units, where
 * the text does: 4 of padding, 8.5 of icon and 3 of gap.
 */
export const FinanceRecordRow = ({ record, onClick }: FinanceRecordRowProps) => (
  <button
    type="button"
    onClick={onClick}
    className="relative flex min-h-15 w-full items-center gap-3 px-4 py-2 text-left -outline-offset-2 transition-colors before:absolute before:top-0 before:right-0 before:left-15.5 before:h-px before:bg-border first:before:hidden hover:bg-fill md:min-h-14 md:text-sm"
  >
    <span className="grid size-8.5 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile)">
      <FinanceCategoryIcon name={record.category} size={20} />
    </span>
    {/* A long amount wraps below the name instead of squeezing it. */}
    <span className="flex min-w-0 grow flex-wrap items-center justify-end gap-x-3">
      <span className="min-w-0 grow basis-16">
        <span className="block truncate">{record.category}</span>
        {record.description && (
          <span className="block truncate text-xs text-muted-foreground">{record.description}</span>
        )}
      </span>
      <span className={cn('tabular-nums', record.type === 'income' && 'text-primary')}>{formatSignedYuan(record)}</span>
    </span>
    <ChevronRight className="-ml-1 size-3.5 shrink-0 text-muted-foreground" aria-hidden />
  </button>
)
