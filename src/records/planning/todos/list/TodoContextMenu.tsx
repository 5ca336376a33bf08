import type { ReactNode } from 'react'
import type { Todo } from '@/services/TodosApi'
import { ActionContextMenu } from '@/ui/overlays/ActionContextMenu'
import type { TodoHandlers } from './TodoList'

interface TodoContextMenuProps {
  todo: Todo
  handlers: TodoHandlers
  enabled: boolean
  children: ReactNode
}

export const TodoContextMenu = ({ todo, handlers, ...rest }: TodoContextMenuProps) => (
  <ActionContextMenu
    {...rest}
    actions={[
      { id: 'open', label: '打开', onSelect: () => handlers.onOpen(todo) },
      { id: 'edit', label: '编辑', onSelect: () => handlers.onEdit(todo) },
      { id: 'delete', label: '删除', variant: 'destructive', onSelect: () => handlers.onDelete(todo) },
    ]}
  />
)
