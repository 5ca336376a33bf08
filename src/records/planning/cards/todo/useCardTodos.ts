import { useEffect, useState } from 'react'
import { isFromDevice } from '@/core/http/localFallback'
import { appLogger } from '@/core/log/appLogger'
import { applyTodoChanges, onTodoChanges, readWithChanges } from '@/records/planning/todos/data/todoLists'
import { TodosApi, type Todo } from '@/services/TodosApi'

interface CardTodo {
  id: string
  goalId?: string | null
  title?: string
  date?: string
  completed?: boolean
  estimatedSeconds?: number | null
}

/** The card tells little of a todo; the rest comes with the first look at the real ones. */
const toTodo = (item: CardTodo, order: number): Todo => ({
  id: item.id,
  goalId: item.goalId ?? null,
  title: item.title ?? '',
  date: item.date ?? '',
  completed: item.completed ?? false,
  estimatedSeconds: item.estimatedSeconds ?? null,
  time: null,
  order,
  type: 'task',
  createdAt: '',
  updatedAt: '',
})

async function readTodos(first: string, last: string): Promise<Todo[] | undefined> {
  try {
    return await readWithChanges(() => TodosApi.getAllByRange(first, last))
  } catch (failure) {
    appLogger.warnUnlessTransient('[TodoCalendarCard] refresh todos failed', failure)
    return undefined
  }
}

interface CardTodosOptions {
  items: unknown
  first: string
  last: string
  /** Invented todos: the server has none to look up. */
  isSpecimen: boolean
}

/** What stands on a card's days now: the card itself remembers how its todos stood when it was made. */
export function useCardTodos({ items, first, last, isSpecimen }: CardTodosOptions) {
  const [todos, setTodos] = useState(() =>
    Array.isArray(items) ? (items as CardTodo[]).filter(({ id }) => id).map(toTodo) : [],
  )
  useEffect(() => {
    if (isSpecimen) return
    let isOver = false
    const load = async () => {
      const found = await readTodos(first, last)
      if (!found || isOver) return
      const ids = new Set(found.map(({ id }) => id))
      // What 小汐 has just made, the device may not know yet.
      setTodos((known) => (isFromDevice(found) ? [...known.filter(({ id }) => !ids.has(id)), ...found] : found))
    }
    const onUpdated = () => void load()
    onUpdated()
    window.addEventListener('todo-updated', onUpdated)
    const stop = onTodoChanges((changes) =>
      setTodos((known) => applyTodoChanges(known, changes, ({ date }) => date >= first && date <= last)),
    )
    return () => {
      isOver = true
      window.removeEventListener('todo-updated', onUpdated)
      stop()
    }
  }, [first, last, isSpecimen])
  return [todos, setTodos] as const
}
