import type { MouseEvent } from 'react'
import type { Todo } from '@/services/TodosApi'
import type { TodoHandlers } from '../list/TodoList'

/**
 * Opens the editor on a right click. Touch devices send the same event for a long press, which starts a drag instead.
 */
export const editOnRightClick =
  (todo: Todo, { onEdit }: TodoHandlers) =>
  (event: MouseEvent): void => {
    if ((event.nativeEvent as PointerEvent).pointerType === 'touch') return
    event.preventDefault()
    onEdit(todo)
  }
