import { ChevronLeft, ChevronRight } from 'lucide-react'
import { createContext, useContext, useEffect, useRef, useState } from 'react'
import { DayPicker, type DayButtonProps } from 'react-day-picker'
import { zhCN } from 'react-day-picker/locale'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { cn } from '@/ui/cn'
import { computeHeatmapScale, heatmapLevel, type DayCounts, type HeatmapScale } from '@/ui/heatmap/heatmapScale'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { useMonthSwipe } from './useMonthSwipe'

interface HeatmapCalendarProps {
  /** How many records each day has. */
  heatmap: DayCounts
  onPick: (day: Date) => void
}

const Heat = createContext<{ counts: DayCounts; scale: HeatmapScale }>({ counts: {}, scale: computeHeatmapScale({}) })

const DOTS = ['', 'opacity-40', 'opacity-60', 'opacity-80', '']

/** A calendar to select a day. A dot shows how many records the day has. */
export function HeatmapCalendar({ heatmap, onPick }: HeatmapCalendarProps) {
  const [month, setMonth] = useState(() => monthOf(new Date(), 0))
  const { handlers, strip } = useMonthSwipe((step) => setMonth((shown) => monthOf(shown, step)))
  return (
    <Heat value={{ counts: heatmap, scale: computeHeatmapScale(heatmap) }}>
      <div className="flex items-center justify-between">
        <HeaderIconButton ariaLabel="上个月" onClick={() => setMonth(monthOf(month, -1))}>
          <ChevronLeft />
        </HeaderIconButton>
        <b aria-live="polite" className="font-semibold tabular-nums">
          {month.getFullYear()}年{month.getMonth() + 1}月
        </b>
        <HeaderIconButton ariaLabel="下个月" onClick={() => setMonth(monthOf(month, 1))}>
          <ChevronRight />
        </HeaderIconButton>
      </div>
      <div className="mt-2 touch-pan-y overflow-hidden" {...handlers}>
        <div className="relative" {...strip}>
          {([-1, 0, 1] as const).map((step) => (
            <div
              key={step}
              inert={step !== 0}
              aria-hidden={step !== 0}
              className={cn(
                step !== 0 && 'absolute inset-0',
                step === -1 && '-translate-x-full',
                step === 1 && 'translate-x-full',
              )}
            >
              <Month month={monthOf(month, step)} onPick={onPick} onMonthChange={setMonth} />
            </div>
          ))}
        </div>
      </div>
    </Heat>
  )
}

const monthOf = (day: Date, step: number): Date => new Date(day.getFullYear(), day.getMonth() + step, 1)

interface MonthProps {
  month: Date
  onPick: (day: Date) => void
  /** Called when the arrow keys leave the month. */
  onMonthChange: (month: Date) => void
}

const Month = ({ month, onPick, onMonthChange }: MonthProps) => (
  <DayPicker
    month={month}
    onMonthChange={onMonthChange}
    hideNavigation
    fixedWeeks
    showOutsideDays
    locale={zhCN}
    onDayClick={(day) => onPick(day)}
    components={{ DayButton }}
    classNames={{
      month_caption: 'hidden',
      month_grid: 'w-full table-fixed border-collapse',
      weekday: 'h-6 text-2xs font-normal text-muted-foreground',
      day: 'p-px text-center',
      outside: 'text-muted-foreground',
      today: 'font-semibold text-primary [&>button]:bg-fill',
    }}
  />
)

function DayButton({ day, modifiers, ...rest }: DayButtonProps) {
  const { counts, scale } = useContext(Heat)
  const level = heatmapLevel(counts[toLocalDateKey(day.date)] ?? 0, scale)
  const button = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (modifiers.focused) button.current?.focus()
  }, [modifiers.focused])
  return (
    <button
      ref={button}
      {...rest}
      className="relative h-10 w-full rounded-inner pb-1.5 tabular-nums transition-colors hover:bg-fill"
    >
      {day.date.getDate()}
      {level > 0 && (
        <i
          aria-hidden
          className={cn('absolute bottom-1.5 left-1/2 size-1.25 -translate-x-1/2 rounded-full bg-primary', DOTS[level])}
        />
      )}
    </button>
  )
}
