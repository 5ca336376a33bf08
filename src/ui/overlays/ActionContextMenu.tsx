import { DropdownMenu } from 'radix-ui'
import { useRef, useState, type ComponentType, type MouseEvent, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import { cn } from '../cn'
import { readLayout } from '../layout/useLayoutMode'
import { MENU_CLASS, MENU_DANGER_CLASS, MENU_ITEM_CLASS } from '../menus/menuClasses'
import { useMenuState } from '../menus/useMenuState'
import { getPortalRoot } from './portalRoot'

export interface ContextAction {
  id: string
  label: string
  icon?: ComponentType<{ className?: string; 'aria-hidden'?: boolean }>
  variant?: 'default' | 'destructive'
  disabled?: boolean
  onSelect: () => void
}

interface ActionContextMenuProps {
  actions: readonly ContextAction[]
  children: ReactNode
  enabled?: boolean
}

interface Point {
  left: number
  top: number
}

/**
 * Opens a row's actions on right click in the desktop layout; elsewhere the browser's own menu opens. Long lists have
 * many rows, so the menu is rendered only while it is open. It is rendered beside the row, not around it: otherwise
 * React would mount the row again.
 */
export function ActionContextMenu({ actions, children, enabled = true }: ActionContextMenuProps) {
  const [point, setPoint] = useState<Point>()
  const ask = (event: MouseEvent) => {
    const { mode, hasFinePointer } = readLayout()
    // If the default is prevented, a nested row has already opened its menu.
    if (event.defaultPrevented || !enabled || !actions.length || !hasFinePointer || !isPcLayoutMode(mode)) return
    event.preventDefault()
    setPoint({ left: event.clientX, top: event.clientY })
  }
  return (
    <>
      <span className="contents" onContextMenu={ask}>
        {children}
      </span>
      {point && (
        <ActionMenu
          key={`${point.left},${point.top}`}
          at={point}
          actions={actions}
          onClose={() => setPoint(undefined)}
        />
      )}
    </>
  )
}

interface ActionMenuProps {
  at: Point
  actions: readonly ContextAction[]
  onClose: () => void
}

function ActionMenu({ at, actions, onClose }: ActionMenuProps) {
  const [before] = useState(() => document.activeElement)
  const hasChosen = useRef(false)
  const { closer } = useMenuState({ open: true, onOpenChange: onClose })
  const giveFocusBack = (event: Event) => {
    event.preventDefault()
    // If the user has selected an action, it may have opened something that has the focus by now. The focus then stays
    // there.
    if (!hasChosen.current && before instanceof HTMLElement) before.focus({ preventScroll: true })
  }
  return (
    <DropdownMenu.Root open modal={false} onOpenChange={onClose}>
      {closer}
      {/*
       * In a portal: inside a row that is transformed or has `content-visibility`, a fixed position would be relative
       * to the row.
       */}
      {createPortal(
        <DropdownMenu.Trigger asChild>
          <span aria-hidden tabIndex={-1} className="pointer-events-none fixed size-0" style={at} />
        </DropdownMenu.Trigger>,
        getPortalRoot('context-menu'),
      )}
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          align="start"
          sideOffset={2}
          collisionPadding={8}
          data-slot="context-menu-content"
          data-surface="overlay"
          className={cn(MENU_CLASS, 'max-h-(--radix-dropdown-menu-content-available-height)')}
          onCloseAutoFocus={giveFocusBack}
        >
          {actions.map(({ id, label, icon: Icon, variant = 'default', disabled, onSelect }) => (
            <DropdownMenu.Item
              key={id}
              data-slot="context-menu-item"
              data-action-id={id}
              data-variant={variant}
              disabled={disabled}
              onSelect={() => {
                hasChosen.current = true
                // If the action opens a dialog, closing that dialog returns the focus to the element that has it now.
                // This must be the row, because the menu will be gone by then.
                if (before instanceof HTMLElement) before.focus({ preventScroll: true })
                onSelect()
              }}
              className={cn(MENU_ITEM_CLASS, variant === 'destructive' && MENU_DANGER_CLASS)}
            >
              {Icon && <Icon aria-hidden />}
              <span className="truncate">{label}</span>
            </DropdownMenu.Item>
          ))}
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  )
}
