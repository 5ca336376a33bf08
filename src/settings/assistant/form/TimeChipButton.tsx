import { Clock } from 'lucide-react'
import { useState } from 'react'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { TimeWheelSheet } from '@/ui/pickers/TimePicker'

interface TimeChipButtonProps {
  /** HH:mm */
  value: string
  onChange: (time: string) => void
  title: string
}

/** A button that shows a time and opens a time picker. */
export function TimeChipButton({ value, onChange, title }: TimeChipButtonProps) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <ChoiceChip
        isChosen={false}
        aria-pressed={undefined}
        aria-haspopup="dialog"
        aria-label={`${title} ${value}`}
        className="px-3 tabular-nums"
        onClick={() => setIsOpen(true)}
      >
        <Clock aria-hidden className="text-muted-foreground" />
        {value}
      </ChoiceChip>
      <TimeWheelSheet
        open={isOpen}
        onOpenChange={setIsOpen}
        value={value}
        onConfirm={onChange}
        title={title}
        previewLabel={title}
      />
    </>
  )
}
