import type { Todo } from '@/services/TodosApi'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { keyOf } from '../data/todoLists'
import type { TodoHandlers, TodoSelection } from './TodoList'

/**
 * Returns the handler for a press on a todo: it selects the todo, opens it or, with a finger, shows the possible
 * actions.
 */
export function useTodoPress(
  todo: Todo,
  handlers: TodoHandlers,
  selection?: Pick<TodoSelection, 'onToggle'>,
): () => void {
  const { hasFinePointer } = useLayoutMode()
  return () => {
    if (selection) selection.onToggle(keyOf(todo))
    else if (hasFinePointer) handlers.onOpen(todo)
    else handlers.onOpenActions(todo)
  }
}
