import { CalendarDays, ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { addDays, addMonths, dayOfMonth, monthLabel, monthOf, weekdayOf } from '@/core/text/calendarDays'
import { WEEKDAYS } from '@/core/text/dateTexts'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { HabitDaySheet } from './HabitDaySheet'
import type { HabitPage } from './useHabitPage'

/** The check-ins of one month. Clicking a day shows its details. */
export function HabitCalendar({ page }: { page: HabitPage }) {
  const { month, today, records, setMonth, isLocked } = page
  const [openDay, setOpenDay] = useState<string>()
  const ticked = new Set(records.map(({ date }) => date))
  const isThisMonth = month === monthOf(today).first
  return (
    <Surface as="section" aria-label="打卡日历" className="rounded-card px-3 pt-2 pb-3 @2xl:mt-7.5">
      <header className="mb-1 flex items-center pl-1">
        <CalendarDays className="size-4 text-muted-foreground" aria-hidden />
        <h2 className="ml-2 grow text-sm font-semibold">打卡日历</h2>
        {!isThisMonth && (
          <Button variant="link" size="xs" onClick={() => setMonth(undefined)}>
            今天
          </Button>
        )}
        <HeaderIconButton ariaLabel="上个月" onClick={() => setMonth(addMonths(month, -1))}>
          <ChevronLeft />
        </HeaderIconButton>
        <span aria-live="polite" className="text-sm tabular-nums">
          {monthLabel(month)}
        </span>
        <HeaderIconButton ariaLabel="下个月" onClick={() => setMonth(addMonths(month, 1))}>
          <ChevronRight />
        </HeaderIconButton>
      </header>
      <div className="grid grid-cols-7 justify-items-center gap-y-1 text-sm tabular-nums">
        {WEEKDAYS.map((weekday) => (
          <span key={weekday} className="text-2xs leading-6 text-muted-foreground">
            {weekday}
          </span>
        ))}
        {daysOf(month).map((day) => (
          <button
            key={day}
            type="button"
            aria-label={ticked.has(day) ? `${day}，有打卡记录` : day}
            aria-current={day === today ? 'date' : undefined}
            disabled={isLocked || day > today}
            onClick={() => setOpenDay(day)}
            style={day === month ? { gridColumnStart: WEEKDAYS.indexOf(weekdayOf(day)) + 1 } : undefined}
            className={cn(
              'relative size-9 rounded-full after:absolute after:-inset-x-1 after:-inset-y-0.5 disabled:cursor-default',
              ticked.has(day) ? 'bg-heat-1' : 'enabled:hover:bg-fill',
              day > today && 'text-muted-foreground',
              day === today && 'font-semibold shadow-[inset_0_0_0_1.5px_var(--primary)]',
            )}
          >
            {dayOfMonth(day)}
          </button>
        ))}
      </div>
      <p className="mt-2.5 text-center text-xs text-muted-foreground">实心日期表示当天有打卡 · 点击查看详情</p>
      <HabitDaySheet day={openDay} page={page} onClose={() => setOpenDay(undefined)} />
    </Surface>
  )
}

function daysOf(month: string): string[] {
  const { first, last } = monthOf(month)
  return Array.from({ length: dayOfMonth(last) }, (_, index) => addDays(first, index))
}
