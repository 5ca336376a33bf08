import { todosOf, type Todo } from '../resources/todos.ts'
import type { Turn } from './duties.ts'

/** In the order in which they are told: those without a time come last. */
export const openTodos = ({ world, userId }: Turn): Todo[] =>
  todosOf(world)
    .all(userId)
    .filter(({ completed, title }) => !completed && title.trim())
    .sort((a, b) => (a.time ?? '99').localeCompare(b.time ?? '99') || a.order - b.order)
