import type { MouseEvent } from 'react'
import type { Todo } from '@/services/TodosApi'
import type { TodoHandlers } from '../list/TodoList'

/** A right click opens the editor at once. A finger that rests on a todo wants to drag it. */
export const editOnRightClick =
  (todo: Todo, { onEdit }: TodoHandlers) =>
  (event: MouseEvent): void => {
    if ((event.nativeEvent as PointerEvent).pointerType === 'touch') return
    event.preventDefault()
    onEdit(todo)
  }
