import { Check, Minus } from 'lucide-react'
import { Checkbox as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '../cn'
import { TOUCH_AREA } from './touchArea'

/** A box to tick. Done things step back: a tick on a soft ground, never a bright block. */
export const Checkbox = ({ className, ...rest }: ComponentProps<typeof Primitive.Root>) => (
  <Primitive.Root
    data-slot="checkbox"
    className={cn(
      'ui-control grid size-5 shrink-0 place-items-center rounded-[.375rem] border-[1.5px] border-input text-primary',
      'data-[state=checked]:border-transparent data-[state=checked]:bg-primary-soft',
      'data-[state=indeterminate]:border-transparent data-[state=indeterminate]:bg-primary-soft',
      TOUCH_AREA,
      className,
    )}
    {...rest}
  >
    <Primitive.Indicator className="group/tick">
      <Check size={14} strokeWidth={2.75} className="group-data-[state=indeterminate]/tick:hidden" />
      <Minus size={14} strokeWidth={2.75} className="group-data-[state=checked]/tick:hidden" />
    </Primitive.Indicator>
  </Primitive.Root>
)
