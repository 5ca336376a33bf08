import { create } from 'zustand'
import type { AppRouter } from '@/core/navigation/appRouter'
import { endsWithSession } from '@/core/session/sessionEnd'
import { CountdownStore } from './CountdownStore'

interface FocusConflict {
  requestedTodoId: string
  activeTodoTitle: string
}

/** Somebody wants to focus on one todo while another's countdown goes on. */
export const useFocusConflictStore = create<{ conflict: FocusConflict | null }>()(() => ({ conflict: null }))
endsWithSession(useFocusConflictStore)

export const focusHref = (todoId: string): string => `/focus?todoId=${encodeURIComponent(todoId)}`

/** Opens the focus page for a todo; a running countdown of another one is asked about first. */
export function openFocusForTodo(requestedTodoId: string, router: Pick<AppRouter, 'push'>): void {
  const { active, todoId, todoTitle } = CountdownStore.getState()
  if (active && todoId && todoId !== requestedTodoId)
    useFocusConflictStore.setState({ conflict: { requestedTodoId, activeTodoTitle: todoTitle || '当前待办' } })
  else router.push(focusHref(requestedTodoId))
}
