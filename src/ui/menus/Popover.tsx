import { Popover as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { cn } from '../cn'

/** A small panel beside its button, for more than a menu can say. */
export const Popover = Primitive.Root
export const PopoverTrigger = Primitive.Trigger
export const PopoverClose = Primitive.Close
export const PopoverAnchor = Primitive.Anchor

interface PopoverContentProps extends ComponentProps<typeof Primitive.Content> {
  /** Closes the panel for the way back; without it only a press beside it and Escape do. */
  onBack?: () => void
}

export const PopoverContent = ({ className, onBack, children, ...rest }: PopoverContentProps) => (
  <Primitive.Portal>
    <Primitive.Content
      data-slot="popover-content"
      data-surface="overlay"
      sideOffset={6}
      collisionPadding={8}
      className={cn('pop layer-overlay w-72 rounded-card p-4 text-sm outline-none', className)}
      {...rest}
    >
      {onBack && <CloseOnBack onBack={onBack} />}
      {children}
    </Primitive.Content>
  </Primitive.Portal>
)

function CloseOnBack({ onBack }: { onBack: () => void }) {
  useBackInterceptor(() => {
    onBack()
    return true
  })
  return null
}
