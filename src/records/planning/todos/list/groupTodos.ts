import type { Todo } from '@/services/TodosApi'

/** A goal's todos of one day; those of no goal stand last. */
export interface TodoGroup {
  goalId: string | null
  title: string
  todos: Todo[]
}

/**
 * Todos of a goal that was deleted stand with those of none. Before the goals are known they are in no group: else all
 * todos would pass through that one at each start.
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

/** What a drop on the empty place below a group is called. */
export const groupEndId = ({ goalId }: TodoGroup): string => GROUP_END + (goalId ?? '')

export interface GroupedMove {
  goalId: string | null
  /** The todos of the group that takes the dragged one, in their new order. */
  order: Todo[]
}

/** A todo dropped on another one: within its group it takes that place, elsewhere it comes before it. */
export function moveInGroups(groups: readonly TodoGroup[], todo: Todo, overId: string): GroupedMove | undefined {
  const target = groups.find((group) => groupEndId(group) === overId || group.todos.some(({ id }) => id === overId))
  if (!target) return undefined
  // Counted with the dragged todo still in its old place.
  const at = target.todos.findIndex(({ id }) => id === overId)
  const order = target.todos.filter(({ id }) => id !== todo.id)
  order.splice(at < 0 ? order.length : at, 0, todo)
  return { goalId: target.goalId, order }
}
