import { memo } from 'react'
import { useToday } from '@/core/activity/useToday'
import { dayOfMonth } from '@/core/text/calendarDays'
import { formatMonthDay } from '@/core/text/dateTexts'
import { cn } from '@/ui/cn'
import { calendarDay, useCalendarHoverStore } from '../drag/calendarHover'

interface CalendarDayProps {
  day: string
  isSelected: boolean
  /** The day belongs to another month than the one shown. */
  isMuted?: boolean
  /** The number of the day's todos. */
  count?: number
  /** Shows a dot, for callers that know that there are todos but not how many. */
  hasTodos?: boolean
  /** A text shown before the count. */
  label?: string
  onSelect: (day: string) => void
}

/**
 * A calendar day that can be selected and on which a todo can be dropped. Memoized, so that selecting a day renders two
 * days, not the whole month.
 */
export const CalendarDay = memo(function CalendarDay(props: CalendarDayProps) {
  const { day, isSelected, isMuted, count = 0, hasTodos = false, label, onSelect } = props
  const isHovered = useCalendarHoverStore(({ hoverDate }) => hoverDate === day)
  const isToday = day === useToday()
  return (
    <button
      type="button"
      {...calendarDay(day)}
      aria-label={`${formatMonthDay(day)}${count ? `，${count} 个待办` : hasTodos ? '，有待办' : ''}`}
      aria-pressed={isSelected}
      aria-current={isToday ? 'date' : undefined}
      onClick={() => onSelect(day)}
      className="grid content-center justify-items-center -outline-offset-2"
    >
      <span
        className={cn(
          'grid size-7 place-items-center rounded-full text-sm tabular-nums transition-colors',
          isMuted && 'text-muted-foreground',
          isToday && 'shadow-[inset_0_0_0_1px_var(--input)]',
          isSelected && 'bg-primary font-semibold text-primary-foreground shadow-none',
          isHovered && 'bg-primary-soft text-foreground shadow-[inset_0_0_0_2px_var(--primary)]',
        )}
      >
        {dayOfMonth(day)}
      </span>
      <span className="flex h-3.5 items-center gap-1 text-2xs leading-3.5 text-muted-foreground tabular-nums">
        {label}
        {count || undefined}
        {hasTodos && <span className="size-1 rounded-full bg-current" />}
      </span>
    </button>
  )
})
