import { useState } from 'react'
import { readNumber } from '@/core/text/readNumber'
import { cn } from '@/ui/cn'
import { NumberField } from '@/ui/form/NumberField'

interface ClampedNumberFieldProps {
  /** The id of the input, for a label outside this component. */
  id?: string
  label?: string
  value: number
  onChange: (value: number) => void
  min?: number
  max?: number
  suffix?: string
  /** The value while the field is empty. By default the last value stays. */
  whenEmpty?: number
  className?: string
}

/** An integer between `min` and `max`. The field shows the text as typed until it loses the focus. */
export function ClampedNumberField({ label, value, onChange, min = 0, max = 9999, ...rest }: ClampedNumberFieldProps) {
  const [text, setText] = useState(String(value))
  const [shown, setShown] = useState(value)
  if (shown !== value) {
    setShown(value)
    setText(String(value))
  }
  const type = (typed: string) => {
    setText(typed)
    const number = typed.trim() ? readNumber(typed) : (rest.whenEmpty ?? NaN)
    if (Number.isNaN(number)) return
    const next = Math.min(max, Math.max(min, number))
    // Keeps the typed text in the field, even if it is below the minimum: "1" may be the beginning of "15".
    setShown(next)
    if (next !== value) onChange(next)
  }
  return (
    <span className={cn('flex items-center gap-1.5', rest.className)}>
      <NumberField
        isDigits
        id={rest.id}
        aria-label={label}
        value={text}
        onChange={type}
        onFocus={({ currentTarget }) => currentTarget.select()}
        onBlur={() => setText(String(value))}
        className="w-14 px-1 text-center tabular-nums"
      />
      {rest.suffix && <span className="text-sm whitespace-nowrap text-muted-foreground">{rest.suffix}</span>}
    </span>
  )
}
