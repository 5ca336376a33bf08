import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { useToday } from '@/core/activity/useToday'
import { addDays, addMonths, monthLabel, weekdayOf } from '@/core/text/calendarDays'
import { formatMonthDay } from '@/core/text/dateTexts'
import type { Todo } from '@/services/TodosApi'
import { Button } from '@/ui/form/Button'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { useTodosAround } from '../data/useTodos'
import { TodoMonthGrid } from './TodoMonthGrid'
import { useCalendarSwipe } from './useCalendarSwipe'

interface TodoCalendarStripProps {
  selectedDate: string
  onSelectDate: (date: string) => void
  /** The todos that the caller has loaded, by date. The calendar shows how many there are on each day. */
  todosByDate: Readonly<Record<string, readonly Todo[]>>
  /** Whether the calendar loads the todos of the days that are missing in `todosByDate`. */
  selfFetch?: boolean
}

/** A calendar with the week or the month of the selected day. Todos can be dropped on its days. */
export function TodoCalendarStrip(props: TodoCalendarStripProps) {
  const { selectedDate, onSelectDate, todosByDate, selfFetch = true } = props
  const [isExpanded, setExpanded] = useState(false)
  const [shift, setShift] = useState({ count: 0, direction: 0 })
  const today = useToday()
  const months = useTodosAround(selectedDate, { enabled: selfFetch })
  const counts = countByDay(months, todosByDate)

  const move = (direction: 1 | -1) => {
    setShift(({ count }) => ({ count: count + 1, direction }))
    onSelectDate(isExpanded ? addMonths(selectedDate, direction) : addDays(selectedDate, 7 * direction))
  }
  const swipe = useCalendarSwipe({ onShift: move, onExpand: setExpanded })
  const title = isExpanded ? monthLabel(selectedDate) : `${formatMonthDay(selectedDate)} 星期${weekdayOf(selectedDate)}`
  const period = isExpanded ? '月' : '周'

  return (
    <section
      aria-label="日历"
      data-keep-clear
      {...{ [NO_PANEL_SWIPE_ATTR]: '' }}
      {...swipe}
      className="touch-none select-none"
    >
      <div className="grid h-touch grid-cols-[1fr_auto_1fr] items-center">
        <span className="col-start-2 flex items-center gap-1">
          <HeaderIconButton ariaLabel={`上一${period}`} onClick={() => move(-1)}>
            <ChevronLeft />
          </HeaderIconButton>
          <h2 aria-live="polite" className="min-w-30 text-center font-semibold tabular-nums">
            {title}
          </h2>
          <HeaderIconButton ariaLabel={`下一${period}`} onClick={() => move(1)}>
            <ChevronRight />
          </HeaderIconButton>
        </span>
        {selectedDate !== today && (
          <Button variant="link" size="xs" className="justify-self-end" onClick={() => onSelectDate(today)}>
            回到今天
          </Button>
        )}
      </div>
      <TodoMonthGrid
        key={isExpanded ? shift.count : 'week'}
        slide={isExpanded ? shift.direction : 0}
        selectedDate={selectedDate}
        onSelectDate={onSelectDate}
        counts={counts}
        isExpanded={isExpanded}
      />
      <button
        type="button"
        aria-label={isExpanded ? '收起月历' : '展开月历'}
        aria-expanded={isExpanded}
        onClick={() => setExpanded(!isExpanded)}
        className={`${TOUCH_AREA} mx-auto mt-1.5 mb-1 block h-1 w-8 rounded-full bg-input`}
      />
    </section>
  )
}

function countByDay(all: readonly Todo[], known: TodoCalendarStripProps['todosByDate']): Map<string, number> {
  const counts = new Map<string, number>()
  for (const { date } of all) counts.set(date, (counts.get(date) ?? 0) + 1)
  for (const [date, todos] of Object.entries(known)) counts.set(date, todos.length)
  return counts
}
