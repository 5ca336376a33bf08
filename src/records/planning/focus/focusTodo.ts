import type { LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { waitForPendingChanges } from '../todos/data/todoLists'
import type { ListedSession } from './page/FocusSessionList'

/**
 * A todo as the server returns it by its id, together with its goal, its key result and its focus sessions. Todos from
 * lists or from the device's database don't have these.
 */
export interface FocusTodo extends Todo {
  goal?: { id: string; title: string; description?: string | null } | null
  keyResult?: { text: string; completed: boolean } | null
  pomodoros?: ListedSession[]
}

export const FOCUS_TODO_SCHEMA = 1

export function focusTodo(id: string): LocalFirstQuery<FocusTodo> {
  const read = async () => {
    await waitForPendingChanges()
    return TodosApi.getById(id)
  }
  return {
    key: ['todos', 'detail', { id }],
    schema: FOCUS_TODO_SCHEMA,
    fetcher: read,
    offlineFallback: read,
  }
}

/** Caches a todo from a list for the focus page, which then opens without a request and shows changes made offline. */
export async function cacheTodoForFocus(todo: Todo): Promise<void> {
  // A todo from a card in the chat may have only a few fields, without `createdAt`. If it were cached, the focus page
  // would show an incomplete todo.
  if (!todo.createdAt) return
  const { key, schema } = focusTodo(todo.id)
  const known = (await readQueryCache<FocusTodo>(key, { schema }))?.payload
  const hasMoved = known && known.goalId !== todo.goalId
  void writeQueryCache(key, { ...known, ...todo, ...(hasMoved && { goal: null, keyResult: null }) }, { schema })
}
