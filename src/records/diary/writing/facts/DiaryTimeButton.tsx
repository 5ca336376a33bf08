import { ChevronDown, Clock } from 'lucide-react'
import { useState } from 'react'
import { useToday } from '@/core/activity/useToday'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Label } from '@/ui/form/Label'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { TimePickerField } from '@/ui/pickers/TimePicker'
import { diaryDateLabel } from '../../cards/diaryDay'
import { FACT_CHIP_CLASS } from './factChip'

interface Moment {
  date: string
  time: string
}

/** Shows the time of a diary, and opens a dialog to change its date and time. */
export function DiaryTimeButton({ date, time, onChange }: Moment & { onChange: (moment: Moment) => void }) {
  const today = useToday()
  const [working, setWorking] = useState<Moment>()
  const change = (part: Partial<Moment>) => setWorking((now) => now && { ...now, ...part })
  return (
    <>
      <button
        type="button"
        aria-label="修改记录时间"
        aria-haspopup="dialog"
        onClick={() => setWorking({ date, time })}
        className={cn(FACT_CHIP_CLASS, TOUCH_AREA, 'tabular-nums')}
      >
        <Clock size={18} aria-hidden className="text-muted-foreground" />
        {time.trim() || '记录时间'}
        <ChevronDown size={16} aria-hidden className="text-muted-foreground" />
      </button>
      <BottomSheet
        open={working !== undefined}
        onClose={() => setWorking(undefined)}
        title="记录时间"
        subtitle="修改这条日记记录的日期和时刻，保存后按新时间展示。"
        hasCloseButton={false}
        headerActions={
          <Button
            variant="link"
            disabled={!working?.date}
            onClick={() => {
              onChange(working!)
              setWorking(undefined)
            }}
          >
            完成
          </Button>
        }
      >
        {working && (
          <div className="grid gap-4">
            <div className="grid gap-1.5">
              <Label>日期</Label>
              <DatePickerField
                value={working.date}
                maxDate={today}
                title="选择记录日期"
                ariaLabel="记录日期"
                onChange={(next) => change({ date: next })}
              />
            </div>
            <div className="grid gap-1.5">
              <Label>时间</Label>
              <TimePickerField
                value={working.time}
                title="选择记录时间"
                ariaLabel="记录时刻"
                onChange={(next) => change({ time: next })}
              />
            </div>
            <p className="text-center text-sm text-muted-foreground tabular-nums">
              {working.date ? diaryDateLabel(working.date, today) : '未选择日期'} {working.time}
            </p>
          </div>
        )}
      </BottomSheet>
    </>
  )
}
