/*
 * Shows two weeks of daily counts as a row of day buttons. One list of days, built from today's
 * date, feeds the props from `useDayKeys`, the colour scale and the buttons, so that they cover
 * the same days. A click hands the day's date string to the caller.
 */
import { useToday } from '@/core/activity/useToday'
import { addDays, dayOfMonth } from '@/core/text/calendarDays'
import { cn } from '@/ui/cn'
import { computeHeatmapScale, HEATMAP_LEVEL_CLASSES, heatmapLevel, type DayCounts } from '@/ui/heatmap/heatmapScale'
import { useDayKeys } from '@/ui/heatmap/useDayKeys'

/**
 * The class `grid-cols-14` below has to name the same number. With 15 days, the last one would
 * wrap into a second row.
 */
const HEATMAP_STRIP_DAYS = 14

interface HeatmapStripProps {
  data: DayCounts
  loading: boolean
  onDateClick: (dateStr: string) => void
}

/**
 * The last 14 days in a row. Their colours are relative to the busiest of these 14 days, so older days have no effect.
 */
export function HeatmapStrip({ data, loading, onDateClick }: HeatmapStripProps) {
  const days = lastDays(data, useToday())
  const keys = useDayKeys(
    days.map(({ dateStr }) => dateStr),
    1,
  )
  const scale = computeHeatmapScale(Object.fromEntries(days.map(({ dateStr, count }) => [dateStr, count])))
  return (
    <div className="grid grid-cols-14 gap-1" {...keys.group} aria-label="每天的记录">
      {days.map(({ dateStr, dayOfMonth, count }, index) => {
        // While loading, a day has level 0 whatever its count, so no colour suggests a result yet.
        const level = loading ? 0 : heatmapLevel(count, scale)
        const isToday = index === days.length - 1
        return (
          <button
            key={dateStr}
            type="button"
            {...keys.dayProps(dateStr)}
            data-date={dateStr}
            data-level={level}
            aria-label={`${dateStr}：${loading ? '加载中' : `${count} 条记录`}`}
            title={loading ? '加载中…' : `${dateStr}: ${count}条记录`}
            onClick={() => onDateClick(dateStr)}
            // The `after` element makes the touch target larger than the day, so that there are no gaps between the
            // days.
            className="relative grid justify-items-center gap-1 after:absolute after:-inset-x-0.5 after:-top-2 after:-bottom-1"
          >
            <span
              className={cn(
                'aspect-square w-full rounded-sm',
                HEATMAP_LEVEL_CLASSES[level],
                loading && 'animate-breathe',
                isToday && !loading && 'ring-1 ring-input',
              )}
            />
            <span className={cn('text-2xs tabular-nums', isToday ? 'text-foreground' : 'text-muted-foreground')}>
              {dayOfMonth}
            </span>
          </button>
        )
      })}
    </div>
  )
}

/**
 * Oldest day first: index 0 gives today - 13 and index 13 gives today itself, which is why the
 * last entry is marked as today. A day missing from `data` counts as 0.
 */
function lastDays(data: DayCounts, today: string) {
  return Array.from({ length: HEATMAP_STRIP_DAYS }, (_, index) => {
    const dateStr = addDays(today, index - HEATMAP_STRIP_DAYS + 1)
    return { dateStr, dayOfMonth: dayOfMonth(dateStr), count: data[dateStr] ?? 0 }
  })
}
