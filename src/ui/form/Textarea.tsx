import type { ComponentProps } from 'react'
import { cn } from '../cn'

export function Textarea({ className, ...rest }: ComponentProps<'textarea'>) {
  return (
    <textarea
      data-slot="textarea"
      className={cn(
        'ui-control ui-field min-h-16 w-full rounded-control px-3 py-2 text-base tablet:text-sm',
        'disabled:pointer-events-none aria-invalid:border-destructive',
        className,
      )}
      {...rest}
    />
  )
}
