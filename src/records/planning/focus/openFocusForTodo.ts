import { create } from 'zustand'
import type { AppRouter } from '@/core/navigation/appRouter'
import { endsWithSession } from '@/core/session/sessionEnd'
import { CountdownStore } from './CountdownStore'

interface FocusConflict {
  requestedTodoId: string
  activeTodoTitle: string
}

/** The user wants to focus on one todo while another's countdown goes on. */
export const useFocusConflictStore = create<{ conflict: FocusConflict | null }>()(() => ({ conflict: null }))
endsWithSession(useFocusConflictStore)

export const focusHref = (todoId: string): string => `/focus?todoId=${encodeURIComponent(todoId)}`

/** Opens the focus page for a todo; any other countdown that goes on, also one without a todo, is asked about first. */
export function openFocusForTodo(requestedTodoId: string, router: Pick<AppRouter, 'push'>): void {
  const { active, todoId, todoTitle } = CountdownStore.getState()
  if (active && todoId !== requestedTodoId)
    useFocusConflictStore.setState({
      conflict: { requestedTodoId, activeTodoTitle: todoTitle || (todoId ? '当前待办' : '专注') },
    })
  else router.push(focusHref(requestedTodoId))
}
