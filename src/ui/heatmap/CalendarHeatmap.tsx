import { useEffect, useState } from 'react'
import { useToday } from '@/core/activity/useToday'
import { cn } from '../cn'
import { buildHeatmapLayout, HEATMAP_CELL_GAP, type HeatmapDay } from './heatmapLayout'
import { HEATMAP_LEVEL_CLASSES, heatmapLevel, type DayCounts, type HeatmapLevel } from './heatmapScale'
import { useDayKeys } from './useDayKeys'

interface CalendarHeatmapProps {
  data: DayCounts
  onDateClick?: (dateStr: string) => void
  days?: number
  /** In px. */
  cellSize?: number
  /** Takes the width of its container. */
  fill?: boolean
  loading?: boolean
  legend?: boolean
}

/** How much was recorded on each day of the last months, one column a week. */
export function CalendarHeatmap(props: CalendarHeatmapProps) {
  const { data, onDateClick, days = 120, cellSize: wantedSize = 9, fill = false, loading = false, legend } = props
  const [container, setContainer] = useState<HTMLElement | null>(null)
  const containerWidth = useWidth(fill ? container : null)
  const now = new Date(`${useToday()}T12:00:00`)
  const layout = buildHeatmapLayout({ data, days, cellSize: wantedSize, fill, containerWidth, now })
  const { weeks, monthLabels, dayLabels, cellSize, scale } = layout
  const keys = useDayKeys(
    weeks.flat().map(({ dateStr }) => dateStr),
    7,
  )
  if (fill && !containerWidth) return <div ref={setContainer} className="w-full" />

  const gap = HEATMAP_CELL_GAP
  const captionStyle = { fontSize: Math.max(9, Math.floor(cellSize * 0.65)) }
  const today = weeks[weeks.length - 1]!.slice(-1)[0]
  return (
    <div ref={setContainer} className={cn('flex text-muted-foreground', fill && 'w-full justify-center')}>
      <div
        aria-hidden
        className="mr-1 flex shrink-0 flex-col"
        style={{ gap, fontSize: Math.max(9, Math.floor(cellSize * 0.75)) }}
      >
        {dayLabels.map((label, row) => (
          // eslint-disable-next-line react/no-array-index-key -- the seven rows never move
          <span key={row} className="grid items-center justify-end leading-none" style={square(cellSize)}>
            {label}
          </span>
        ))}
      </div>
      <div className="flex flex-col" style={{ gap }}>
        <div className="flex" style={{ gap }} {...(onDateClick && keys.group)} aria-label="每天的记录">
          {weeks.map((week) => (
            <div key={week[0]!.dateStr} className="flex flex-col" style={{ gap }}>
              {week.map((day) => (
                <DaySquare
                  key={day.dateStr}
                  day={day}
                  level={loading ? 0 : heatmapLevel(day.count, scale)}
                  size={cellSize}
                  isToday={day === today}
                  isLoading={loading}
                  onClick={onDateClick}
                  keyProps={keys.dayProps(day.dateStr)}
                />
              ))}
            </div>
          ))}
        </div>
        <div aria-hidden className="relative" style={{ height: cellSize }}>
          {monthLabels.map(({ label, weekIndex }) => (
            <span
              key={weekIndex}
              className="absolute leading-none whitespace-nowrap"
              style={{ left: weekIndex * (cellSize + gap), ...captionStyle }}
            >
              {label}
            </span>
          ))}
        </div>
        {legend && !loading && scale.activeDays > 0 && (
          <div aria-hidden className="flex items-center justify-end leading-none" style={{ gap, ...captionStyle }}>
            少
            {HEATMAP_LEVEL_CLASSES.map((color) => (
              <span
                key={color}
                className={cn('rounded-[2px]', color)}
                style={square(Math.max(8, Math.round(cellSize * 0.6)))}
              />
            ))}
            多
          </div>
        )}
      </div>
    </div>
  )
}

const square = (size: number) => ({ width: size, height: size })

interface DaySquareProps {
  day: HeatmapDay
  level: HeatmapLevel
  size: number
  isToday: boolean
  isLoading: boolean
  onClick?: (dateStr: string) => void
  keyProps: { tabIndex: number; onFocus: () => void }
}

function DaySquare({ day: { dateStr, count }, level, size, isToday, isLoading, onClick, keyProps }: DaySquareProps) {
  const look = {
    'data-date': dateStr,
    'data-count': count,
    'data-level': level,
    title: isLoading ? '加载中…' : `${dateStr}: ${count}条记录`,
    style: square(size),
    className: cn(
      'block rounded-[2px]',
      HEATMAP_LEVEL_CLASSES[level],
      isLoading && 'animate-breathe',
      isToday && 'ring-1 ring-input',
      count > 0 && 'hover:ring-1 hover:ring-foreground',
    ),
  }
  if (!onClick) return <span {...look} />
  return (
    <button
      type="button"
      {...look}
      {...keyProps}
      aria-label={`${dateStr}：${count} 条记录`}
      onClick={() => onClick(dateStr)}
    />
  )
}

function useWidth(element: HTMLElement | null): number {
  const [width, setWidth] = useState(0)
  useEffect(() => {
    if (!element) return
    const measure = () => setWidth(element.clientWidth)
    measure()
    // Opening or closing the sidebar changes this width without a resize of the window, so the element itself is
    // observed.
    const sizes = new ResizeObserver(measure)
    sizes.observe(element)
    return () => sizes.disconnect()
  }, [element])
  return width
}
