import type { LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { changesSent } from '../todos/data/todoLists'
import type { ListedSession } from './page/FocusSessionList'

/** A todo as it is read alone. The device's own copy lacks what belongs to other records. */
export interface FocusTodo extends Todo {
  goal?: { id: string; title: string; description?: string | null } | null
  keyResult?: { text: string; completed: boolean } | null
  pomodoros?: ListedSession[]
}

export const FOCUS_TODO_SCHEMA = 1

export function focusTodo(id: string): LocalFirstQuery<FocusTodo> {
  const read = async () => {
    await changesSent()
    return TodosApi.getById(id)
  }
  return {
    key: ['todos', 'detail', { id }],
    schema: FOCUS_TODO_SCHEMA,
    policy: { eachVisit: true },
    fetcher: read,
    offlineFallback: read,
  }
}

/** Gives the focus page the todo as its list has it: it opens without a request, and with what was changed offline. */
export async function rememberForFocus(todo: Todo): Promise<void> {
  // A card in the chat knows little of its todos until it has looked them up.
  if (!todo.createdAt) return
  const { key, schema } = focusTodo(todo.id)
  const known = (await readQueryCache<FocusTodo>(key, { schema }))?.payload
  const hasMoved = known && known.goalId !== todo.goalId
  void writeQueryCache(key, { ...known, ...todo, ...(hasMoved && { goal: null, keyResult: null }) }, { schema })
}
