import { Label as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '../cn'

/** A field's label. Radix prevents a double click on it from selecting text. */
export const Label = ({ className, ...rest }: ComponentProps<typeof Primitive.Root>) => (
  <Primitive.Root
    data-slot="label"
    className={cn(
      'inline-flex items-center gap-2 text-sm leading-none font-medium select-none',
      'in-data-[disabled=true]:pointer-events-none in-data-[disabled=true]:opacity-50',
      'peer-disabled:cursor-not-allowed peer-disabled:opacity-50',
      className,
    )}
    {...rest}
  />
)
