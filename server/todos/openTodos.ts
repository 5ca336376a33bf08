import { expiredTaskTodos } from '../growth/tasks.ts'
import { todosOf, type Todo } from '../resources/todos.ts'
import type { World } from '../World.ts'

/** The user's open todos by time. Those without a time come last. */
export function openTodos(world: World, userId: string): Todo[] {
  const hasLapsed = expiredTaskTodos(world, userId)
  return todosOf(world)
    .all(userId)
    .filter((todo) => !todo.completed && todo.title.trim() && !hasLapsed(todo))
    .sort((a, b) => (a.time ?? '99').localeCompare(b.time ?? '99') || a.order - b.order)
}
