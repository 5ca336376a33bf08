import { Minus, Plus } from 'lucide-react'
import { useId } from 'react'
import { readNumber } from '@/core/text/readNumber'
import { Button } from '@/ui/form/Button'
import { NumberField } from '@/ui/form/NumberField'

interface NumberStepperProps {
  label: string
  /** The text as typed. */
  value: string
  onChange: (value: string) => void
  max: number
}

/** An input for a whole number from 1 to `max`, with buttons for one less and one more. */
export function NumberStepper({ label, value, onChange, max }: NumberStepperProps) {
  const id = useId()
  const number = readNumber(value.trim() || '0')
  const step = (by: 1 | -1) => (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={`${by > 0 ? '增加' : '减少'}${label}`}
      disabled={Number.isNaN(number) || (by > 0 ? number >= max : number <= 1)}
      onClick={() => onChange(String(Math.min(max, Math.max(1, number + by))))}
      className="size-7"
    >
      {by > 0 ? <Plus size={14} aria-hidden /> : <Minus size={14} aria-hidden />}
    </Button>
  )
  return (
    <div className="min-w-0 grow basis-0 text-center">
      <label htmlFor={id} className="text-xs text-muted-foreground">
        {label}
      </label>
      <div className="mt-1 flex items-center justify-center rounded-control bg-fill px-0.5">
        {step(-1)}
        <NumberField
          id={id}
          value={value}
          onChange={onChange}
          onFocus={({ currentTarget }) => currentTarget.select()}
          className="border-transparent bg-transparent px-0 text-center tabular-nums"
        />
        {step(1)}
      </div>
    </div>
  )
}
