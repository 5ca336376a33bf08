import { monthGrid, monthNumber, weekdayOf } from '@/core/text/calendarDays'
import { cn } from '@/ui/cn'
import { useStableHandlers } from '@/ui/useStableHandlers'
import { CalendarDay } from './CalendarDay'

interface TodoMonthGridProps {
  selectedDate: string
  onSelectDate: (date: string) => void
  /** How many todos each day has. */
  counts: ReadonlyMap<string, number>
  /** Shows the whole month, not only the week of the selected day. */
  isExpanded: boolean
  /** From which side the month comes in: 1 from the right, -1 from the left. */
  slide: number
}

export function TodoMonthGrid(props: TodoMonthGridProps) {
  const { selectedDate, counts, isExpanded, slide } = props
  const { onSelectDate } = useStableHandlers({ onSelectDate: props.onSelectDate })
  const days = monthGrid(selectedDate)
  const weeks = Array.from({ length: 6 }, (_, row) => days.slice(7 * row, 7 * row + 7))
  return (
    <div className="overflow-hidden">
      <div aria-hidden className="grid grid-cols-7 text-center text-2xs text-muted-foreground">
        {days.slice(0, 7).map((day) => (
          <span key={day}>{weekdayOf(day)}</span>
        ))}
      </div>
      <div className={cn(slide > 0 && 'seg-slide-in-right', slide < 0 && 'seg-slide-in-left')}>
        {weeks.map((week) => {
          const isOpen = isExpanded || week.includes(selectedDate)
          return (
            <div
              key={week[0]}
              inert={!isOpen}
              className={cn(
                'grid grid-cols-7 overflow-hidden transition-[height] duration-slide ease-out',
                isOpen ? 'h-[max(2.75rem,var(--touch))]' : 'h-0',
              )}
            >
              {week.map((day) => (
                <CalendarDay
                  key={day}
                  day={day}
                  isSelected={day === selectedDate}
                  isMuted={monthNumber(day) !== monthNumber(selectedDate)}
                  count={counts.get(day)}
                  onSelect={onSelectDate}
                />
              ))}
            </div>
          )
        })}
      </div>
    </div>
  )
}
