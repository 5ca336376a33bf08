import { Label as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '../cn'

/** A field's caption. A double click on it selects no text: the primitive sees to that. */
export function Label({ className, ...rest }: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      data-slot="label"
      className={cn(
        'inline-flex items-center gap-2 text-sm leading-none font-semibold select-none',
        'peer-disabled:cursor-not-allowed peer-disabled:text-muted-foreground',
        className,
      )}
      {...rest}
    />
  )
}
