import { create } from 'zustand'
import type { AppRouter } from '@/core/navigation/appRouter'
import { endsWithSession } from '@/core/session/sessionEnd'
import { CountdownStore } from './CountdownStore'

interface FocusConflict {
  requestedTodoId: string
  activeTodoTitle: string
}

/**
 * Set when the user opens a todo for focus while another countdown is running. `FocusConflictDialog` then asks which to
 * keep.
 */
export const useFocusConflictStore = create<{ conflict: FocusConflict | null }>()(() => ({ conflict: null }))
endsWithSession(useFocusConflictStore)

export const focusHref = (todoId: string): string => `/focus?todoId=${encodeURIComponent(todoId)}`

/**
 * Opens the focus page for a todo. If another countdown is running, even one without a todo, the user is asked first.
 */
export function openFocusForTodo(requestedTodoId: string, router: Pick<AppRouter, 'push'>): void {
  const { active, todoId, todoTitle } = CountdownStore.getState()
  if (active && todoId !== requestedTodoId)
    useFocusConflictStore.setState({
      conflict: { requestedTodoId, activeTodoTitle: todoTitle || (todoId ? '当前待办' : '专注') },
    })
  else router.push(focusHref(requestedTodoId))
}
