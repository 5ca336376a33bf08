import { Clock } from 'lucide-react'
import { useState } from 'react'
import { twoDigits } from '@/core/text/twoDigits'
import { PickerField } from '../form/PickerField'
import { useResetOnOpen } from '../form/useResetOnOpen'
import { WheelColumn, WheelGroup } from '../form/WheelColumn'
import { PickerPresetChip, PickerPreview, PickerSheet } from './PickerSheet'

const PRESETS = [
  ['早晨', '07:00'],
  ['上午', '09:00'],
  ['中午', '12:00'],
  ['傍晚', '18:00'],
  ['睡前', '22:00'],
] as const

const upTo = (count: number): string[] => Array.from({ length: count }, (_, value) => twoDigits(value))
const HOURS = upTo(24)
const MINUTES = upTo(60)

/** Reads "HH:mm". An empty or invalid time becomes 09:00. */
function readTime(value: string): { hour: number; minute: number } {
  const [hour, minute] = value.split(':').map((part) => (part.trim() ? Math.trunc(Number(part)) : NaN))
  if (!Number.isFinite(hour) || !Number.isFinite(minute)) return { hour: 9, minute: 0 }
  const within = (part: number, last: number) => Math.min(last, Math.max(0, part))
  return { hour: within(hour!, 23), minute: within(minute!, 59) }
}

interface TimeWheelSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  value: string
  onConfirm: (time: string) => void
  title?: string
  previewLabel?: string
  layerClassName?: string
}

/** A sheet for selecting a time of day, "HH:mm". */
export function TimeWheelSheet({
  open,
  onOpenChange,
  value,
  onConfirm,
  title = '选择时间',
  previewLabel = '选择时间',
  layerClassName,
}: TimeWheelSheetProps) {
  const [{ hour, minute }, setChosen] = useState(() => readTime(value))
  useResetOnOpen(open, () => setChosen(readTime(value)))
  const time = `${twoDigits(hour)}:${twoDigits(minute)}`
  const confirm = () => {
    onConfirm(time)
    onOpenChange(false)
  }
  return (
    <PickerSheet
      open={open}
      onOpenChange={onOpenChange}
      title={title}
      layerClassName={layerClassName}
      onConfirm={confirm}
      preview={<PickerPreview label={previewLabel} value={time} />}
      presets={PRESETS.map(([name, preset]) => (
        <PickerPresetChip key={preset} active={preset === time} onClick={() => setChosen(readTime(preset))}>
          {name} {preset}
        </PickerPresetChip>
      ))}
      wheels={
        <WheelGroup
          widthClassName="w-[184px]"
          labels={
            <>
              <span className="w-[80px]">时</span>
              <span className="w-[80px]">分</span>
            </>
          }
        >
          <WheelColumn
            items={HOURS}
            value={hour}
            label="小时"
            onChange={(index) => setChosen((now) => ({ ...now, hour: index }))}
          />
          <span aria-hidden className="grid w-[24px] place-items-center text-xl font-semibold text-primary">
            :
          </span>
          <WheelColumn
            items={MINUTES}
            value={minute}
            label="分钟"
            onChange={(index) => setChosen((now) => ({ ...now, minute: index }))}
          />
        </WheelGroup>
      }
    />
  )
}

interface TimePickerFieldProps {
  value: string
  onChange: (time: string) => void
  placeholder?: string
  title?: string
  className?: string
  disabled?: boolean
  testId?: string
  ariaLabel?: string
  showIcon?: boolean
  layerClassName?: string
}

export function TimePickerField({
  value,
  onChange,
  placeholder = '选择时间',
  title,
  className,
  disabled = false,
  testId,
  ariaLabel,
  showIcon = true,
  layerClassName,
}: TimePickerFieldProps) {
  const [isOpen, setIsOpen] = useState(false)
  const time = value.trim()
  const name = title ?? ariaLabel
  return (
    <>
      <PickerField
        icon={showIcon ? Clock : undefined}
        text={time}
        placeholder={placeholder}
        ariaLabel={ariaLabel ?? title ?? placeholder}
        disabled={disabled}
        testId={testId}
        className={className}
        onClick={() => setIsOpen(true)}
      />
      <TimeWheelSheet
        open={isOpen}
        onOpenChange={setIsOpen}
        value={time}
        onConfirm={onChange}
        title={name}
        previewLabel={name}
        layerClassName={layerClassName}
      />
    </>
  )
}
