import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { useToday } from '@/core/activity/useToday'
import { twoDigits } from '@/core/text/twoDigits'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'

const FIRST_YEAR = 2000
const MONTHS = Array.from({ length: 12 }, (_, index) => index + 1)

interface MonthPickerSheetProps {
  onClose: () => void
  /** YYYY-MM */
  value: string
  onSelect: (month: string) => void
}

export function MonthPickerSheet({ onClose, value, onSelect }: MonthPickerSheetProps) {
  const current = useToday().slice(0, 7)
  const [year, setYear] = useState(() => Number(value.slice(0, 4)))
  const select = (month: string) => {
    onSelect(month)
    onClose()
  }
  return (
    <BottomSheet
      open
      onClose={onClose}
      title="选择月份"
      headerActions={
        <Button variant="link" size="sm" onClick={() => select(current)}>
          本月
        </Button>
      }
    >
      <div className="flex items-center justify-center gap-3 pb-3">
        <HeaderIconButton ariaLabel="上一年" disabled={year <= FIRST_YEAR} onClick={() => setYear(year - 1)}>
          <ChevronLeft />
        </HeaderIconButton>
        <b aria-live="polite" className="min-w-20 text-center font-semibold tabular-nums">
          {year}年
        </b>
        <HeaderIconButton
          ariaLabel="下一年"
          disabled={year >= Number(current.slice(0, 4))}
          onClick={() => setYear(year + 1)}
        >
          <ChevronRight />
        </HeaderIconButton>
      </div>
      <div className="grid grid-cols-3 gap-2">
        {MONTHS.map((number) => {
          const month = `${year}-${twoDigits(number)}`
          return (
            <button
              key={number}
              type="button"
              aria-pressed={month === value}
              disabled={month > current}
              onClick={() => select(month)}
              className={cn(
                'h-12 rounded-control border border-transparent text-sm tabular-nums transition-colors disabled:cursor-not-allowed disabled:opacity-50',
                month === value ? 'border-primary-line bg-primary-soft' : 'bg-fill enabled:hover:bg-fill-hover',
              )}
            >
              {number}月
            </button>
          )
        })}
      </div>
    </BottomSheet>
  )
}
