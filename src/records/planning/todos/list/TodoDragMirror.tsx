import { GripVertical } from 'lucide-react'
import type { CSSProperties } from 'react'
import type { Todo } from '@/services/TodosApi'
import { Surface } from '@/ui/overlays/Surface'
import { TodoItemContent } from './TodoItemContent'

/** The copy of a todo that follows the pointer. */
export const TodoDragMirror = ({ todo, style }: { todo: Todo; style?: CSSProperties }) => (
  <Surface
    variant="raised"
    style={style}
    className="pointer-events-none flex min-h-touch items-center gap-3 rounded-inner px-3 shadow-raised"
  >
    <GripVertical size={16} aria-hidden className="shrink-0 text-muted-foreground" />
    <TodoItemContent todo={todo} />
  </Surface>
)
