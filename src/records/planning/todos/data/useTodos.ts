import { useMemo } from 'react'
import { addMonths } from '@/core/text/calendarDays'
import { keepUnchanged } from '@/localdata/queryCache/keepUnchanged'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import type { Goal } from '@/services/GoalsApi'
import type { Todo } from '@/services/TodosApi'
import { GOAL_LIST } from '../../goals/data/goalCaches'
import { peekDayInMonth, todosOfDay, todosOfMonth } from './todoLists'

const NO_TODOS: Todo[] = []
const NO_GOALS: Goal[] = []

/** A day's todos. They are updated whenever the cached list changes. */
export function useTodosOfDay(date: string) {
  const query = useLocalFirstQuery(todosOfDay(date))
  // Until the day's own list is loaded, its todos come from the list of its month, which the calendar may have loaded.
  const known = useMemo(() => peekDayInMonth(date), [date])
  // Without `keepUnchanged`, all rows would be rendered again when the day's own list arrives.
  const loaded = useMemo(() => query.data && keepUnchanged(known, query.data), [known, query.data])
  const todos = loaded ?? known
  return {
    todos: todos ?? NO_TODOS,
    isLoading: !todos && query.isInitialLoading,
    hasFailed: hasFailed(query),
    retry: () => void query.refresh({ force: true }),
  }
}

/** The todos of the month that contains `date`. */
export const useTodosOfMonth = (date: string, { enabled = true } = {}): Todo[] =>
  useLocalFirstQuery({ ...todosOfMonth(date), enabled }).data ?? NO_TODOS

/** The todos of a date's month and of the months before and after it, because a calendar also shows days of those. */
export const useTodosAround = (date: string, options?: { enabled: boolean }): Todo[] => [
  ...useTodosOfMonth(addMonths(date, -1), options),
  ...useTodosOfMonth(date, options),
  ...useTodosOfMonth(addMonths(date, 1), options),
]

export function useGoals() {
  const query = useLocalFirstQuery(GOAL_LIST)
  return {
    goals: query.data ?? NO_GOALS,
    areGoalsKnown: !!query.data,
    isLoading: query.isInitialLoading,
    hasFailed: hasFailed(query),
    refresh: query.refresh,
  }
}

/** Whether loading failed and there is no cached data. */
const hasFailed = ({ data, error }: { data: unknown; error: Error | null }): boolean => !data && !!error
