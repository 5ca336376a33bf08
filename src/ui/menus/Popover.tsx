import { Popover as Primitive } from 'radix-ui'
import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../cn'
import { keepToMenu, useMenuState, type MenuStateProps } from './useMenuState'

/** A small panel beside its button, for more than a menu can say. */
export function Popover({ children, ...given }: MenuStateProps & { children: ReactNode }) {
  const { closer, ...state } = useMenuState(given)
  return (
    <Primitive.Root {...state}>
      {closer}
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
      onClick={keepToMenu}
      className={cn(
        'pop z-command max-h-(--radix-popover-content-available-height) w-72 max-w-[calc(100vw-1rem)] overflow-y-auto rounded-card p-4 text-sm outline-none',
        className,
      )}
      {...rest}
    />
  </Primitive.Portal>
)
