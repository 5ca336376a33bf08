import type { ComponentProps } from 'react'
import { cn } from '../cn'

export function Input({ className, ...rest }: ComponentProps<'input'>) {
  return (
    <input
      data-slot="input"
      className={cn(
        'ui-control ui-field h-control w-full min-w-0 rounded-control px-3 text-base tablet:text-sm',
        'file:h-7 file:border-0 file:bg-transparent file:text-sm',
        'disabled:pointer-events-none aria-invalid:border-destructive',
        className,
      )}
      {...rest}
    />
  )
}
