import { Clock, Minus, Plus } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { readNumber } from '@/core/text/readNumber'
import { Button } from '@/ui/form/Button'
import { EstimateField, type EstimateFieldProps } from './EstimateField'

const SHORT_NAMES = { 分: '分', 秒: '秒' }

type EstimateControlProps = Pick<EstimateFieldProps, 'estimate' | 'unit' | 'onChange' | 'onEnter'>

/** The estimated time of a todo with a countdown. Most todos have none, so the field opens with a button. */
export function EstimateControl({ estimate, onChange, ...field }: EstimateControlProps) {
  const [isOpen, setOpen] = useState(false)
  const change: typeof onChange = (next) => {
    // If the user empties the field, it must stay open.
    setOpen(true)
    onChange(next)
  }
  const input = useRef<HTMLInputElement>(null)
  const wasOpened = useRef(false)
  useEffect(() => {
    if (isOpen && wasOpened.current) input.current?.focus()
  }, [isOpen])
  const open = () => {
    wasOpened.current = true
    setOpen(true)
  }
  // Another device may set the estimate while the form is open.
  if (!isOpen && estimate === '')
    return (
      <Button variant="secondary" size="sm" onClick={open} className="justify-self-start">
        <Clock size={14} aria-hidden />
        设置预估时长
      </Button>
    )
  const number = readNumber(estimate) || 0
  const step = (label: string, Icon: typeof Plus, next: number) => (
    <Button variant="ghost" size="icon-sm" aria-label={label} onClick={() => change({ estimate: String(next) })}>
      <Icon size={14} aria-hidden />
    </Button>
  )
  return (
    <div className="flex items-center gap-1">
      <EstimateField
        ref={input}
        estimate={estimate}
        placeholder="时长"
        unitNames={SHORT_NAMES}
        onChange={change}
        {...field}
      />
      {step('减少时长', Minus, Math.max(1, number - 1))}
      {step('增加时长', Plus, number + 1)}
    </div>
  )
}
