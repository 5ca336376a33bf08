import type { Ref } from 'react'
import { Button } from '@/ui/form/Button'
import { NumberField } from '@/ui/form/NumberField'
import type { EstimateUnit, TodoDraft } from './todoDraft'

type Estimate = Pick<TodoDraft, 'estimate' | 'unit'>

export interface EstimateFieldProps extends Estimate {
  onChange: (change: Partial<Estimate>) => void
  id?: string
  ref?: Ref<HTMLInputElement>
  placeholder?: string
  /** The label of the button for each unit. */
  unitNames?: Record<EstimateUnit, string>
  onEnter?: () => void
}

const OTHER_UNIT: Record<EstimateUnit, EstimateUnit> = { 分: '秒', 秒: '分' }
const FULL_NAMES: Record<EstimateUnit, string> = { 分: '分钟', 秒: '秒' }

/** How long a todo takes, in minutes or in seconds. */
export function EstimateField(props: EstimateFieldProps) {
  const { estimate, unit, onChange, onEnter, unitNames = FULL_NAMES, ...field } = props
  return (
    <span className="flex items-center gap-2">
      <NumberField
        {...field}
        aria-label={field.id ? undefined : '预估时长'}
        value={estimate}
        onChange={(typed) => onChange({ estimate: typed })}
        onKeyDown={({ key }) => key === 'Enter' && onEnter?.()}
        className="w-24 tabular-nums"
      />
      <Button
        variant="secondary"
        aria-label={`单位：${FULL_NAMES[unit]}，点按切换`}
        onClick={() => onChange({ unit: OTHER_UNIT[unit] })}
        className="min-w-16 px-3"
      >
        {unitNames[unit]}
      </Button>
    </span>
  )
}
