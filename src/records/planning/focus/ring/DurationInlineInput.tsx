import { useEffect, useRef, useState } from 'react'
import { twoDigits } from '@/core/text/twoDigits'
import { NumberField } from '@/ui/form/NumberField'
import { keyStep, useWheelSteps } from './useWheelSteps'

interface DurationInlineInputProps {
  value: number
  max: number
  onChange: (value: number) => void
  /** The number is as it should be. */
  onCommit: () => void
}

/** A number typed in its own place. Wheel and arrow keys turn it. */
export function DurationInlineInput({ value, max, onChange, onCommit }: DurationInlineInputProps) {
  const field = useRef<HTMLInputElement>(null)
  const [first] = useState(value)
  const [text, setText] = useState(() => twoDigits(value))
  useEffect(() => field.current?.select(), [])
  const digits = String(max).length

  const change = (next: number) => {
    const within = Math.min(max, Math.max(0, next))
    setText(twoDigits(within))
    onChange(within)
  }
  const turn = (step: number) => change((text ? Number(text) : value) + step)
  useWheelSteps(field, turn)
  return (
    <NumberField
      isBare
      isDigits
      ref={field}
      autoFocus
      aria-label="原地输入时长"
      value={text}
      maxLength={digits}
      onChange={setText}
      onBlur={() => {
        if (text) change(Number(text))
        onCommit()
      }}
      onKeyDown={(event) => {
        const step = keyStep(event.key)
        if (event.key === 'Enter') field.current!.blur()
        else if (event.key === 'Escape') {
          event.stopPropagation()
          onChange(first)
          onCommit()
        } else if (step !== undefined && !/Left|Right/.test(event.key)) {
          event.preventDefault()
          turn(step)
        }
      }}
      onClick={(event) => event.stopPropagation()}
      // There is room for a third digit, yet the other two stay where they were.
      style={{ width: `${digits}ch`, marginLeft: `${2 - digits}ch` }}
      className="bg-transparent text-right text-primary outline-none"
    />
  )
}
