import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { useToday } from '@/core/activity/useToday'
import { formatDateKeyLabel } from '@/core/text/dateTexts'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { DateWheelSheet } from '@/ui/pickers/DatePicker'

/** Shows the chosen day and opens a date picker. */
export function DayChip({ day, onChange }: { day: string; onChange: (day: string) => void }) {
  const today = useToday()
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <ChoiceChip
        isChosen={false}
        aria-pressed={undefined}
        aria-haspopup="dialog"
        aria-label="选择回顾日期"
        className="tabular-nums"
        onClick={() => setIsOpen(true)}
      >
        <CalendarDays aria-hidden />
        {formatDateKeyLabel(day, today)}
      </ChoiceChip>
      <DateWheelSheet open={isOpen} onOpenChange={setIsOpen} value={day} onConfirm={onChange} title="选择回顾日期" />
    </>
  )
}
