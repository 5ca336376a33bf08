import { Check, Minus } from 'lucide-react'
import type { ComponentProps, KeyboardEvent, MouseEvent } from 'react'
import { cn } from '../cn'
import { TOUCH_AREA } from './touchArea'

interface CheckboxProps extends ComponentProps<'button'> {
  /** Of several things only some may be chosen. */
  checked: boolean | 'indeterminate'
  onCheckedChange?: (checked: boolean) => void
}

/**
 * A box to tick. Done things step back: a tick on a soft ground, never a bright block. Long lists have one in every
 * row, so it is nothing but a button.
 */
export const Checkbox = ({ checked, onCheckedChange, onClick, onKeyDown, className, ...rest }: CheckboxProps) => {
  const press = (event: MouseEvent<HTMLButtonElement>) => {
    onClick?.(event)
    if (!event.defaultPrevented) onCheckedChange?.(checked !== true)
  }
  /** A box answers to the space bar. Enter is for the form around it. */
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
