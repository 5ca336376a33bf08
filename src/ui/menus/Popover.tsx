import { Popover as Primitive } from 'radix-ui'
import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../cn'
import { stopClickPropagation, useMenuState, type MenuStateProps } from './useMenuState'

/** A small panel next to its button, for content that doesn't fit into a menu. */
export function Popover({ children, ...given }: MenuStateProps & { children: ReactNode }) {
  const { closer, ...state } = useMenuState(given)
  return (
    <Primitive.Root {...state}>
      {closer}
      {/* On touch devices this layer catches the tap that closes the panel, so that it presses nothing on the page. */}
      <Primitive.Portal>
        <Primitive.Close asChild>
          <div
            aria-hidden
            onClick={stopClickPropagation}
            className="fixed inset-0 z-command not-pointer-coarse:hidden"
          />
        </Primitive.Close>
      </Primitive.Portal>
      {children}
    </Primitive.Root>
  )
}

export const PopoverTrigger = Primitive.Trigger

export const PopoverContent = ({ className, ...rest }: ComponentProps<typeof Primitive.Content>) => (
  <Primitive.Portal>
    <Primitive.Content
      data-slot="popover-content"
      data-surface="overlay"
      sideOffset={6}
      collisionPadding={8}
      onClick={stopClickPropagation}
      className={cn(
        'pop z-command max-h-(--radix-popover-content-available-height) w-72 max-w-[calc(100vw-1rem)] overflow-y-auto rounded-card p-4 text-sm outline-none',
        className,
      )}
      {...rest}
    />
  </Primitive.Portal>
)
