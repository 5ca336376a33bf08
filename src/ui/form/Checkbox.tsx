import { Check, Minus } from 'lucide-react'
import type { ComponentProps, KeyboardEvent, MouseEvent } from 'react'
import { cn } from '../cn'
import { TOUCH_AREA } from './touchArea'

interface CheckboxProps extends ComponentProps<'button'> {
  /** 'indeterminate' if only some of several things are selected. */
  checked: boolean | 'indeterminate'
  onCheckedChange?: (checked: boolean) => void
}

/**
 * A checkbox. The checked state has a soft colour, so that finished items don't stand out. Long lists render one in
 * every row, so it is a plain button, which renders faster than a Radix component.
 */
export const Checkbox = ({ checked, onCheckedChange, onClick, onKeyDown, className, ...rest }: CheckboxProps) => {
  const press = (event: MouseEvent<HTMLButtonElement>) => {
    onClick?.(event)
    if (!event.defaultPrevented) onCheckedChange?.(checked !== true)
  }
  /** Like a native checkbox, it is toggled by the space bar, not by Enter. */
  const ignoreEnter = (event: KeyboardEvent<HTMLButtonElement>) => {
    onKeyDown?.(event)
    if (event.key === 'Enter') event.preventDefault()
  }
  return (
    <button
      type="button"
      role="checkbox"
      aria-checked={checked === 'indeterminate' ? 'mixed' : checked}
      data-slot="checkbox"
      onClick={press}
      onKeyDown={ignoreEnter}
      className={cn(
        'ui-control grid size-5 shrink-0 place-items-center rounded-[.375rem] border-[1.5px] text-primary',
        checked ? 'border-transparent bg-primary-soft' : 'border-input',
        TOUCH_AREA,
        className,
      )}
      {...rest}
    >
      {checked === 'indeterminate' ? (
        <Minus size={14} strokeWidth={2.75} aria-hidden />
      ) : (
        checked && <Check size={14} strokeWidth={2.75} aria-hidden />
      )}
    </button>
  )
}
