import type { ComponentProps } from 'react'
import { cn } from '../cn'
import { TOUCH_AREA } from './touchArea'

interface SwitchProps extends Omit<ComponentProps<'button'>, 'onClick' | 'children'> {
  checked: boolean
  onCheckedChange: (checked: boolean) => void
}

/** An on/off switch. It shows `checked` and has no state of its own. */
export const Switch = ({ checked, onCheckedChange, className, ...rest }: SwitchProps) => (
  <button
    data-slot="switch"
    type="button"
    role="switch"
    aria-checked={checked}
    onClick={() => onCheckedChange(!checked)}
    className={cn(
      'ui-control ui-pressable inline-flex h-6 w-11 shrink-0 items-center rounded-full border-2 border-transparent',
      TOUCH_AREA,
      checked ? 'bg-primary' : 'bg-input',
      className,
    )}
    {...rest}
  >
    <span
      className={cn(
        'size-5 rounded-full bg-white shadow-[0_0_0_.5px_rgb(0_0_0/.3),0_1px_3px_rgb(0_0_0/.4)] transition-transform duration-fast',
        checked && 'transform-[translateX(20px)]',
      )}
    />
  </button>
)
