import type { Todo } from '@/services/TodosApi'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import type { TodoHandlers, TodoSelection } from './TodoList'

/** What a press on a todo does: it is chosen, it opens or, by finger, it offers the choice. */
export function useTodoPress(
  todo: Todo,
  handlers: TodoHandlers,
  selection?: Pick<TodoSelection, 'onToggle'>,
): () => void {
  const { hasFinePointer } = useLayoutMode()
  return () => {
    if (selection) selection.onToggle(todo.id)
    else if (hasFinePointer) handlers.onOpen(todo)
    else handlers.onOpenActions(todo)
  }
}
