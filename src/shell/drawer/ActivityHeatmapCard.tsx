import { ChevronDown } from 'lucide-react'
import { useEffect, useState } from 'react'
import { cn } from '@/ui/cn'
import { CalendarHeatmap } from '@/ui/heatmap/CalendarHeatmap'
import { Surface } from '@/ui/overlays/Surface'
import { HeatmapStrip } from './HeatmapStrip'
import { useActivityHeatmap } from './useActivityHeatmap'

const CALENDAR_DAYS = 90
/** The card collapses only after the drawer has moved out of view. */
const COLLAPSE_MS = 300

interface ActivityHeatmapCardProps {
  /** Whether the drawer is open. */
  isOpen: boolean
  userId?: string
  onDateClick: (dateStr: string) => void
}

/** The user's activity in the last two weeks or, if expanded, in the last three months. */
export function ActivityHeatmapCard({ isOpen, userId, onDateClick }: ActivityHeatmapCardProps) {
  const { heatmapData, heatmapLoading, hasFailed } = useActivityHeatmap({ enabled: isOpen && !!userId, userId })
  const [isExpanded, setIsExpanded] = useState(false)
  useEffect(() => {
    if (isOpen) return
    const timer = setTimeout(setIsExpanded, COLLAPSE_MS, false)
    return () => clearTimeout(timer)
  }, [isOpen])

  const hasBody = heatmapLoading || Object.keys(heatmapData).length > 0
  return (
    <Surface className="rounded-card">
      <button
        type="button"
        aria-expanded={isExpanded}
        onClick={() => setIsExpanded(!isExpanded)}
        className="flex min-h-touch w-full items-center gap-1 rounded-card px-4 text-left text-sm -outline-offset-2"
      >
        <span className="grow font-semibold">行动热力</span>
        <span className="text-xs text-muted-foreground">{isExpanded ? `近 ${CALENDAR_DAYS} 天` : '近 14 天'}</span>
        <ChevronDown
          size={16}
          aria-hidden
          className={cn('text-muted-foreground transition-transform', isExpanded && 'transform-[rotate(180deg)]')}
        />
      </button>
      <div className="px-4 pb-3">
        {!hasBody && (
          <p className="py-2 text-center text-xs text-muted-foreground">
            {hasFailed ? '行动记录加载失败' : '还没有行动记录'}
          </p>
        )}
        {hasBody && !isExpanded && (
          <HeatmapStrip data={heatmapData} loading={heatmapLoading} onDateClick={onDateClick} />
        )}
        {hasBody && isExpanded && (
          // On a narrow phone the calendar scrolls sideways. The reversed direction makes it start at its right end,
          // with today.
          <div className="flex flex-row-reverse overflow-x-auto p-px">
            <div className="mr-auto shrink-0">
              <CalendarHeatmap
                data={heatmapData}
                days={CALENDAR_DAYS}
                cellSize={15}
                loading={heatmapLoading}
                legend
                onDateClick={onDateClick}
              />
            </div>
          </div>
        )}
      </div>
    </Surface>
  )
}
