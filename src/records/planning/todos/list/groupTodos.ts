import type { Todo } from '@/services/TodosApi'

/** A day's todos that belong to one goal, or to none. */
export interface TodoGroup {
  goalId: string | null
  title: string
  todos: Todo[]
}

/**
 * Groups todos by goal. Those without a goal or of a deleted one are in the last group. Until the goals are loaded,
 * todos with a goal are in no group: otherwise they would all appear in the last one for a moment at each start.
 */
export function groupTodos(
  todos: readonly Todo[],
  goals: readonly { id: string; title: string }[],
  areGoalsKnown: boolean,
): TodoGroup[] {
  const known = new Set(goals.map(({ id }) => id))
  const groupOf = ({ goalId }: Todo) => (!goalId || (areGoalsKnown && !known.has(goalId)) ? null : goalId)
  const groups = [
    ...goals.map(({ id, title }) => ({ goalId: id as string | null, title: title || '未分类' })),
    { goalId: null, title: '临时待办' },
  ]
  return groups
    .map((group) => ({ ...group, todos: todos.filter((todo) => groupOf(todo) === group.goalId) }))
    .filter((group) => group.todos.length)
}

const GROUP_END = 'group-end:'

/** The id of the drop zone below a group. */
export const groupEndId = ({ goalId }: TodoGroup): string => GROUP_END + (goalId ?? '')

export interface GroupedMove {
  goalId: string | null
  /** The todos of the group that takes the dragged one, in their new order. */
  order: Todo[]
}

/**
 * Finds the new order after a todo is dropped on another one. Within its own group, the todo takes the place of the
 * other one. In another group, it is inserted before the other one.
 */
export function moveInGroups(groups: readonly TodoGroup[], todo: Todo, overId: string): GroupedMove | undefined {
  const target = groups.find((group) => groupEndId(group) === overId || group.todos.some(({ id }) => id === overId))
  if (!target) return undefined
  // The index is found before the dragged todo is removed from the list. Otherwise a todo that is dragged down would
  // end up one place too high.
  const at = target.todos.findIndex(({ id }) => id === overId)
  const order = target.todos.filter(({ id }) => id !== todo.id)
  order.splice(at < 0 ? order.length : at, 0, todo)
  return { goalId: target.goalId, order }
}
