import type { ComponentProps } from 'react'
import { cn } from '../cn'
import { unlessComposing } from './unlessComposing'

/** A single-line text field. `onKeyDown` isn't called for keys that the input method (IME) handles. */
export const Input = ({ className, onKeyDown, ...rest }: ComponentProps<'input'>) => (
  <input
    data-slot="input"
    className={cn(
      'ui-control ui-field h-control w-full min-w-0 rounded-control px-3 text-base tablet:text-sm',
      '[&::selection]:bg-primary [&::selection]:text-primary-foreground',
      'file:h-7 file:border-0 file:bg-transparent file:text-sm file:font-medium',
      'disabled:pointer-events-none aria-invalid:border-destructive',
      className,
    )}
    onKeyDown={unlessComposing(onKeyDown)}
    {...rest}
  />
)
