import type { ComponentPropsWithRef } from 'react'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'

interface ChoiceChipProps extends ComponentPropsWithRef<'button'> {
  isChosen: boolean
}

/** One of several options or filters in a row. An icon inside it gets the right size automatically. */
export const ChoiceChip = ({ isChosen, className, ...rest }: ChoiceChipProps) => (
  <button
    type="button"
    aria-pressed={isChosen}
    {...rest}
    className={cn(
      'ui-control inline-flex h-control-sm shrink-0 items-center gap-1 rounded-full border border-transparent bg-fill px-3.5 text-sm whitespace-nowrap [&_svg]:size-3.5',
      TOUCH_AREA,
      isChosen ? 'border-primary-line bg-primary-soft [&_svg]:text-primary' : 'hover:bg-fill-hover',
      className,
    )}
  />
)
