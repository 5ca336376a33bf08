import { CalendarDays } from 'lucide-react'
import { Suspense, useState } from 'react'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/menus/Popover'
import { HEADER_ICON_BUTTON_CLASS } from '@/ui/page/HeaderIconButton'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'

const HeatmapCalendar = lazyWithFallback(
  async () => (await import('./HeatmapCalendar')).HeatmapCalendar,
  () => <p className="text-muted-foreground">联网后可以按日期找</p>,
)

interface DateSearchButtonProps {
  heatmap: Readonly<Record<string, number>>
  onPick: (dateKey: string) => void
}

/** Searches by date. The calendar marks the days that have records. */
export function DateSearchButton({ heatmap, onPick }: DateSearchButtonProps) {
  const [isOpen, setOpen] = useState(false)
  const pick = (day: Date) => {
    setOpen(false)
    onPick(toLocalDateKey(day))
  }
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger aria-label="按日期搜索" title="按日期搜索" className={HEADER_ICON_BUTTON_CLASS}>
        <CalendarDays />
      </PopoverTrigger>
      <PopoverContent aria-label="按日期搜索" sideOffset={8} className="w-80 rounded-panel p-3">
        <Suspense fallback={<div className="h-80" />}>
          <HeatmapCalendar heatmap={heatmap} onPick={pick} />
        </Suspense>
      </PopoverContent>
    </Popover>
  )
}
