import { Plus } from 'lucide-react'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '@/ui/menus/DropdownMenu'
import { CAPSULE_BUTTON_CLASS } from '../CapsuleButton'
import type { AttachMenuItem } from './attachMenuItems'

interface AttachMenuProps {
  items: readonly AttachMenuItem[]
  disabled: boolean
}

/** The "+" menu on desktops, with its button. It is rendered after the first click, so it starts open. */
export const AttachMenu = ({ items, disabled }: AttachMenuProps) => (
  <DropdownMenu defaultOpen>
    <DropdownMenuTrigger
      data-testid="chat-attach-button"
      aria-label="添加附件"
      title="添加附件"
      disabled={disabled}
      className={CAPSULE_BUTTON_CLASS}
    >
      <Plus size={20} />
    </DropdownMenuTrigger>
    <DropdownMenuContent side="top" align="start">
      {items.map(({ id, label, icon: Icon, run }) => (
        <DropdownMenuItem key={id} onSelect={run}>
          <Icon aria-hidden />
          {label}
        </DropdownMenuItem>
      ))}
    </DropdownMenuContent>
  </DropdownMenu>
)
