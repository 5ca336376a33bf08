import { useState } from 'react'
import { readNumber } from '@/core/text/readNumber'
import { cn } from '@/ui/cn'
import { NumberField } from '@/ui/form/NumberField'

interface ClampedNumberFieldProps {
  /** Of a caption that names it. */
  id?: string
  label?: string
  value: number
  onChange: (value: number) => void
  min?: number
  max?: number
  suffix?: string
  /** What an emptied field counts as; else its last value. */
  whenEmpty?: number
  className?: string
}

/** A whole number within its bounds. While it is typed the field shows what was typed, on leaving what counts. */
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
    // What is only being typed stays: "1" on the way to "15" is no mistake yet.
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
