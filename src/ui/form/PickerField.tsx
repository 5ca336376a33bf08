import type { LucideIcon } from 'lucide-react'
import { cn } from '../cn'
import { TOUCH_AREA } from './touchArea'

interface PickerFieldProps {
  icon?: LucideIcon
  text: string
  placeholder: string
  ariaLabel: string
  disabled: boolean
  testId?: string
  className?: string
  onClick: () => void
}

/** A button that looks like a text field and opens a picker. */
export const PickerField = (props: PickerFieldProps) => {
  const { icon: Icon, text, placeholder, ariaLabel, testId, className, ...rest } = props
  return (
    <button
      type="button"
      aria-haspopup="dialog"
      aria-label={ariaLabel}
      data-testid={testId}
      className={cn(
        'ui-control ui-field flex h-control w-full min-w-0 items-center gap-2 rounded-control px-3 text-left text-base tablet:text-sm',
        TOUCH_AREA,
        className,
      )}
      {...rest}
    >
      {Icon && <Icon size={16} aria-hidden className="shrink-0 text-muted-foreground" />}
      <span className={cn('truncate tabular-nums', !text && 'text-muted-foreground')}>{text || placeholder}</span>
    </button>
  )
}
