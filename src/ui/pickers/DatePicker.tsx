import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { weekdayOf } from '@/core/text/calendarDays'
import { formatFullDateLabel } from '@/core/text/dateTexts'
import { twoDigits } from '@/core/text/twoDigits'
import {
  clampDay,
  dateWheelRange,
  dayFromToday,
  dayKey,
  isInRange,
  readDay,
  readDayOrToday,
  wheelLists,
} from '../form/dateWheelRange'
import { PickerField } from '../form/PickerField'
import { useResetOnOpen } from '../form/useResetOnOpen'
import { WheelColumn, WheelGroup } from '../form/WheelColumn'
import { PickerPresetChip, PickerPreview, PickerSheet } from './PickerSheet'

const PRESETS = [
  ['今天', 0],
  ['昨天', -1],
  ['明天', 1],
] as const

const WHEELS = [
  ['year', '年'],
  ['month', '月'],
  ['day', '日'],
] as const

interface DateBounds {
  /** The first day that can be selected, as YYYY-MM-DD. */
  minDate?: string
  maxDate?: string
  allowClear?: boolean
}

interface DateWheelSheetProps extends DateBounds {
  open: boolean
  onOpenChange: (open: boolean) => void
  value: string
  /** Called with the selected day as YYYY-MM-DD, or with an empty string if the user cleared it. */
  onConfirm: (date: string) => void
  title?: string
  layerClassName?: string
}

/** A sheet for selecting a day. */
export function DateWheelSheet({
  open,
  onOpenChange,
  value,
  onConfirm,
  minDate,
  maxDate,
  allowClear,
  title = '选择日期',
  layerClassName,
}: DateWheelSheetProps) {
  const range = dateWheelRange(minDate, maxDate)
  const [chosen, setChosen] = useState(() => clampDay(readDayOrToday(value), range))
  useResetOnOpen(open, () => setChosen(clampDay(readDayOrToday(value), range)))
  const lists = wheelLists(range, chosen)
  const date = dayKey(chosen)
  const answer = (answered: string) => {
    onConfirm(answered)
    onOpenChange(false)
  }
  return (
    <PickerSheet
      open={open}
      onOpenChange={onOpenChange}
      title={title}
      layerClassName={layerClassName}
      allowClear={allowClear}
      onClear={() => answer('')}
      onConfirm={() => answer(date)}
      preview={<PickerPreview label={title} value={formatFullDateLabel(date)} note={`周${weekdayOf(date)}`} />}
      presets={PRESETS.map(([name, offset]) => ({ name, day: dayFromToday(offset) }))
        .filter(({ day }) => isInRange(day, range))
        .map(({ name, day }) => (
          <PickerPresetChip key={name} active={dayKey(day) === date} onClick={() => setChosen(day)}>
            {name}
          </PickerPresetChip>
        ))}
      wheels={
        <WheelGroup
          widthClassName="w-[240px]"
          labels={WHEELS.map(([part, name]) => (
            <span key={part} className="w-[80px]">
              {name}
            </span>
          ))}
        >
          {WHEELS.map(([part, name]) => (
            <WheelColumn
              key={part}
              label={name}
              items={lists[part].map(twoDigits)}
              value={Math.max(0, lists[part].indexOf(chosen[part]))}
              onChange={(index) =>
                setChosen((now) => clampDay({ ...now, [part]: lists[part][index] ?? now[part] }, range))
              }
            />
          ))}
        </WheelGroup>
      }
    />
  )
}

interface DatePickerFieldProps extends DateBounds {
  value: string
  onChange: (date: string) => void
  placeholder?: string
  title?: string
  className?: string
  disabled?: boolean
  testId?: string
  ariaLabel?: string
  layerClassName?: string
}

export function DatePickerField({
  value,
  onChange,
  placeholder = '选择日期',
  title,
  className,
  disabled = false,
  testId,
  ariaLabel,
  ...sheet
}: DatePickerFieldProps) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <PickerField
        icon={CalendarDays}
        text={readDay(value) ? formatFullDateLabel(value) : value}
        placeholder={placeholder}
        ariaLabel={ariaLabel ?? title ?? placeholder}
        disabled={disabled}
        testId={testId}
        className={className}
        onClick={() => setIsOpen(true)}
      />
      <DateWheelSheet
        open={isOpen}
        onOpenChange={setIsOpen}
        value={value}
        onConfirm={onChange}
        title={title ?? placeholder}
        {...sheet}
      />
    </>
  )
}
