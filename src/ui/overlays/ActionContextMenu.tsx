import { ContextMenu } from 'radix-ui'
import type { ComponentType, ReactNode } from 'react'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import { cn } from '../cn'
import { useLayoutMode } from '../layout/useLayoutMode'
import { MENU_CLASS, MENU_DANGER_CLASS, MENU_ITEM_CLASS } from '../menus/menuClasses'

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

/** Offers a row's actions on a right click, at a desk. Elsewhere the content stands alone, with the browser's own menu. */
export function ActionContextMenu({ actions, children, enabled = true }: ActionContextMenuProps) {
  const { mode, hasFinePointer } = useLayoutMode()
  if (!enabled || !actions.length || !hasFinePointer || !isPcLayoutMode(mode)) return children
  return (
    <ContextMenu.Root modal={false}>
      <ContextMenu.Trigger className="contents">{children}</ContextMenu.Trigger>
      <ContextMenu.Portal>
        <ContextMenu.Content
          data-slot="context-menu-content"
          data-surface="overlay"
          className={MENU_CLASS}
          style={{ maxHeight: 'var(--radix-context-menu-content-available-height)' }}
        >
          {actions.map(({ id, label, icon: Icon, variant = 'default', disabled, onSelect }) => (
            <ContextMenu.Item
              key={id}
              data-slot="context-menu-item"
              data-action-id={id}
              data-variant={variant}
              disabled={disabled}
              onSelect={onSelect}
              className={cn(MENU_ITEM_CLASS, variant === 'destructive' && MENU_DANGER_CLASS)}
            >
              {Icon && <Icon aria-hidden />}
              <span className="truncate">{label}</span>
            </ContextMenu.Item>
          ))}
        </ContextMenu.Content>
      </ContextMenu.Portal>
    </ContextMenu.Root>
  )
}
