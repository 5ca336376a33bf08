import type { ComponentPropsWithRef } from 'react'
import { cn } from '@/ui/cn'

interface ChoiceChipProps extends ComponentPropsWithRef<'button'> {
  isChosen: boolean
}

/** One of several answers or filters in a row. An icon before the text takes its size from here. */
export const ChoiceChip = ({ isChosen, className, ...rest }: ChoiceChipProps) => (
  <button
    type="button"
    aria-pressed={isChosen}
    {...rest}
    className={cn(
      'ui-control relative inline-flex h-control-sm shrink-0 items-center gap-1 rounded-full border border-transparent bg-fill px-3.5 text-sm whitespace-nowrap',
      'after:absolute after:inset-x-0 after:top-1/2 after:h-touch after:-translate-y-1/2 [&_svg]:size-3.5',
      isChosen ? 'border-primary-line bg-primary-soft [&_svg]:text-primary' : 'hover:bg-fill-hover',
      className,
    )}
  />
)
