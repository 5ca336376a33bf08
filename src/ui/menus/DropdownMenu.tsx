import { Check } from 'lucide-react'
import { DropdownMenu as Primitive } from 'radix-ui'
import { createContext, useContext, useRef, type ComponentProps, type ReactNode } from 'react'
import { cn } from '../cn'
import { MENU_CLASS, MENU_DANGER_CLASS, MENU_ITEM_CLASS } from './menuClasses'
import { stopClickPropagation, useMenuState } from './useMenuState'

const MenuState = createContext({ open: false, onOpenChange: (_open: boolean): void => undefined })

/** A menu below a button. Escape and the back action close it. */
export function DropdownMenu({ children, defaultOpen }: { children: ReactNode; defaultOpen?: boolean }) {
  const { closer, ...state } = useMenuState({ defaultOpen })
  return (
    <Primitive.Root modal={false} {...state}>
      {closer}
      <MenuState value={state}>{children}</MenuState>
    </Primitive.Root>
  )
}

/**
 * Opens the menu on click. By default Radix opens it on `pointerdown`, and so also when a finger only scrolls the page.
 */
export function DropdownMenuTrigger({ onPointerDown, onClick, ...rest }: ComponentProps<typeof Primitive.Trigger>) {
  const { open, onOpenChange } = useContext(MenuState)
  // `pointerdown` closes an open menu before the click arrives, so this ref keeps whether the menu was open. Screen
  // readers send a click without `pointerdown`. For them, the current state is used.
  const wasOpen = useRef(false)
  return (
    <Primitive.Trigger
      data-slot="dropdown-menu-trigger"
      onPointerDown={(event) => {
        onPointerDown?.(event)
        event.preventDefault()
        wasOpen.current = open
      }}
      onClick={(event) => {
        onClick?.(event)
        // Otherwise a card or link around the button would open as well.
        event.stopPropagation()
        event.preventDefault()
        onOpenChange(!(event.detail ? wasOpen.current : open))
      }}
      {...rest}
    />
  )
}

export const DropdownMenuContent = ({ className, onClick, ...rest }: ComponentProps<typeof Primitive.Content>) => (
  <Primitive.Portal>
    <Primitive.Content
      data-slot="dropdown-menu-content"
      data-surface="overlay"
      sideOffset={4}
      collisionPadding={8}
      className={cn(MENU_CLASS, 'max-h-(--radix-dropdown-menu-content-available-height)', className)}
      onClick={(event) => {
        onClick?.(event)
        stopClickPropagation(event)
      }}
      {...rest}
    />
  </Primitive.Portal>
)

interface DropdownMenuItemProps extends ComponentProps<typeof Primitive.Item> {
  variant?: 'default' | 'destructive'
}

export const DropdownMenuItem = ({ variant = 'default', className, ...rest }: DropdownMenuItemProps) => (
  <Primitive.Item
    data-slot="dropdown-menu-item"
    className={cn(MENU_ITEM_CLASS, variant === 'destructive' && MENU_DANGER_CLASS, className)}
    {...rest}
  />
)

/** One of several options. The selected one has a tick. */
export const DropdownMenuRadioItem = ({ className, children, ...rest }: ComponentProps<typeof Primitive.RadioItem>) => (
  <Primitive.RadioItem className={cn(MENU_ITEM_CLASS, className)} {...rest}>
    <span className="min-w-0 grow truncate">{children}</span>
    <Primitive.ItemIndicator>
      <Check aria-hidden className="text-primary" />
    </Primitive.ItemIndicator>
  </Primitive.RadioItem>
)

export const DropdownMenuRadioGroup = Primitive.RadioGroup

export const DropdownMenuLabel = ({ className, ...rest }: ComponentProps<typeof Primitive.Label>) => (
  <Primitive.Label className={cn('px-2.5 py-1.5 text-xs text-muted-foreground', className)} {...rest} />
)

export const DropdownMenuSeparator = ({ className, ...rest }: ComponentProps<typeof Primitive.Separator>) => (
  <Primitive.Separator className={cn('mx-2.5 my-1 h-px bg-border', className)} {...rest} />
)
