import { Check, Minus } from 'lucide-react'
import { Checkbox as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '../cn'

/** A box to tick. Done things step back: a tick on a soft ground, never a bright block. */
export function Checkbox({ className, ...rest }: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      data-slot="checkbox"
      className={cn(
        'ui-control relative grid size-5 shrink-0 place-items-center rounded-[.375rem] border-[1.5px] border-input text-primary',
        'data-[state=checked]:border-transparent data-[state=checked]:bg-primary-soft',
        'data-[state=indeterminate]:border-transparent data-[state=indeterminate]:bg-primary-soft',
        "after:absolute after:-inset-3.5 after:content-['']",
        className,
      )}
      {...rest}
    >
      <Primitive.Indicator>
        {rest.checked === 'indeterminate' ? (
          <Minus size={14} strokeWidth={2.75} />
        ) : (
          <Check size={14} strokeWidth={2.75} />
        )}
      </Primitive.Indicator>
    </Primitive.Root>
  )
}
