import { Ellipsis } from 'lucide-react'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/ui/menus/DropdownMenu'
import { HEADER_ICON_BUTTON_CLASS } from '@/ui/page/HeaderIconButton'

export const StarDetailMenu = ({ onEdit, onDelete }: { onEdit: () => void; onDelete: () => void }) => (
  <DropdownMenu>
    <DropdownMenuTrigger aria-label="更多操作" className={HEADER_ICON_BUTTON_CLASS}>
      <Ellipsis />
    </DropdownMenuTrigger>
    <DropdownMenuContent align="end">
      <DropdownMenuItem onSelect={onEdit}>编辑</DropdownMenuItem>
      <DropdownMenuSeparator />
      <DropdownMenuItem variant="destructive" onSelect={onDelete}>
        删除
      </DropdownMenuItem>
    </DropdownMenuContent>
  </DropdownMenu>
)
