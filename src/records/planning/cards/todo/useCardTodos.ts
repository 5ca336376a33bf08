import { useEffect, useState } from 'react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { isFromDevice } from '@/core/http/localFallback'
import { appLogger } from '@/core/log/appLogger'
import { monthOf } from '@/core/text/calendarDays'
import { fetchAndCache } from '@/localdata/queryCache/localFirst'
import { useRefreshAfterChanges } from '@/localdata/queryCache/useRefreshAfterChanges'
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

/** Creates a todo from the few fields on the card. It is shown until the complete todo is loaded. */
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

/**
 * Loads the todos of whole months. A long chat may have many cards with different days, and they all load their todos
 * again after each change. Cards of the same month share one request.
 */
async function readMonths(from: string, to: string): Promise<Todo[] | undefined> {
  const { first } = monthOf(from)
  const { last } = monthOf(to)
  try {
    return await fetchAndCache({
      key: ['todos', 'card', { first, last }],
      policy: { persistent: false, isWholeOffline: true },
      fetcher: () => readWithChanges(() => TodosApi.getAllByRange(first, last)),
    })
  } catch (failure) {
    appLogger.warnUnlessTransient('[TodoCalendarCard] refresh todos failed', failure)
    return undefined
  }
}

interface CardTodosOptions {
  items: unknown
  first: string
  last: string
  /** Whether the card is an example with invented todos, which can't be loaded from the server. */
  isSpecimen: boolean
}

/** The current todos of a card's days. The card itself only contains them as they were when it was created. */
export function useCardTodos({ items, first, last, isSpecimen }: CardTodosOptions) {
  const [todos, setTodos] = useState(() =>
    Array.isArray(items) ? (items as CardTodo[]).filter(({ id }) => id).map(toTodo) : [],
  )
  const [loads, setLoads] = useState(1)
  const loadAgain = { active: !isSpecimen, onRefresh: () => setLoads((count) => count + 1) }
  useRefreshOnFocus(loadAgain)
  useRefreshAfterChanges(loadAgain)
  useEffect(() => {
    if (isSpecimen) return
    let isOver = false
    const isListed = ({ date }: Todo) => date >= first && date <= last
    void readMonths(first, last).then((found) => {
      if (!found || isOver) return
      const listed = found.filter(isListed)
      const ids = new Set(found.map(({ id }) => id))
      // The device's database may lack todos that the assistant has just created, so the card keeps them.
      setTodos((known) => (isFromDevice(found) ? [...known.filter(({ id }) => !ids.has(id)), ...listed] : listed))
    })
    const stop = onTodoChanges((changes) => setTodos((known) => applyTodoChanges(known, changes, isListed)))
    return () => {
      isOver = true
      stop()
    }
  }, [first, last, isSpecimen, loads])
  return [todos, setTodos] as const
}
