import { Check } from 'lucide-react'
import { DropdownMenu as Primitive } from 'radix-ui'
import { createContext, useContext, useRef, type ComponentProps, type ReactNode } from 'react'
import { cn } from '../cn'
import { MENU_CLASS, MENU_DANGER_CLASS, MENU_ITEM_CLASS } from './menuClasses'
import { keepToMenu, useMenuState } from './useMenuState'

const MenuState = createContext({ open: false, onOpenChange: (_open: boolean): void => undefined })

/** A menu under a button. Arrow keys, Escape and the way back work as everywhere. */
export function DropdownMenu({ children, defaultOpen }: { children: ReactNode; defaultOpen?: boolean }) {
  const { closer, ...state } = useMenuState({ defaultOpen })
  return (
    <Primitive.Root modal={false} {...state}>
      {closer}
      <MenuState value={state}>{children}</MenuState>
    </Primitive.Root>
  )
}

/** Opens the menu by a click. By itself the primitive opens at the first touch, also when a finger only scrolls the page. */
export function DropdownMenuTrigger({ onPointerDown, onClick, ...rest }: ComponentProps<typeof Primitive.Trigger>) {
  const { open, onOpenChange } = useContext(MenuState)
  // The press itself closes an open menu, so the click has to know how it was before. Screen readers only click.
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
        // A card or link around the button stays closed.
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
        keepToMenu(event)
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

/** One of several; the chosen one carries a tick. */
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
