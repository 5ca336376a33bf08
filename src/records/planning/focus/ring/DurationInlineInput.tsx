import { useEffect, useRef, useState } from 'react'
import { twoDigits } from '@/core/text/twoDigits'
import { NumberField } from '@/ui/form/NumberField'
import { keyStep, useWheelSteps } from './useWheelSteps'

interface DurationInlineInputProps {
  value: number
  max: number
  onChange: (value: number) => void
  /** Called when the user has finished editing. */
  onCommit: () => void
}

/** An input in the place of the number that it edits. Mouse wheel and arrow keys change the value too. */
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
      // Makes room for a third digit on the left, without moving the other two.
      style={{ width: `${digits}ch`, marginLeft: `${2 - digits}ch` }}
      className="bg-transparent text-right text-primary outline-none"
    />
  )
}
