import { SlidersHorizontal } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/ui/form/Button'
import { Slider } from '@/ui/pickers/Slider'
import type { HourRange } from './arrangeDay'
import { minutesToTime } from './timelineLayout'
import { WHOLE_DAY } from './useDisplayRange'

interface TimelineRangeBarProps {
  /** The visible hours: the chosen ones, and more if a todo lies outside of them. */
  shown: HourRange
  /** The hours that the user has selected with the slider. */
  chosen: HourRange
  onChange: (range: HourRange) => void
  onSettled: (range: HourRange) => void
}

const toRange = ([startHour = 0, endHour = 24]: number[]): HourRange => ({ startHour, endHour })
const hour = (value: number): string => minutesToTime(value * 60)

/** Shows which hours the timeline covers, and lets the user change them. */
export function TimelineRangeBar({ shown, chosen, onChange, onSettled }: TimelineRangeBarProps) {
  const [isOpen, setOpen] = useState(false)
  const change = (values: number[]) => {
    const range = toRange(values)
    if (range.startHour < range.endHour) onChange(range)
  }
  const reset = () => {
    onChange(WHOLE_DAY)
    onSettled(WHOLE_DAY)
  }
  return (
    <div className="mb-4">
      <div className="flex items-center justify-end gap-1 text-xs text-muted-foreground tabular-nums">
        {hour(shown.startHour)} ~ {hour(shown.endHour)}
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label="设置时间轴显示范围"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          <SlidersHorizontal size={16} aria-hidden />
        </Button>
      </div>
      {isOpen && (
        <div className="mt-1 rounded-card bg-fill px-4 pt-3 pb-2 text-sm">
          <p className="text-xs text-muted-foreground">拖动滑块调整时间轴显示范围（0-24 点）</p>
          <Slider
            min={0}
            max={24}
            value={[chosen.startHour, chosen.endHour]}
            labels={['开始小时', '结束小时']}
            describe={hour}
            onChange={change}
            onCommit={(values) => onSettled(toRange(values))}
          />
          <div className="flex items-center justify-between gap-3 tabular-nums">
            <span>开始 {chosen.startHour}:00</span>
            <Button variant="link" size="xs" onClick={reset}>
              重置为全天（0:00-24:00）
            </Button>
            <span>结束 {chosen.endHour}:00</span>
          </div>
        </div>
      )}
    </div>
  )
}
