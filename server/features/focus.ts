import { Hono } from 'hono'
import { findOwn } from '../resources/collection.ts'
import { listGoals } from '../resources/goals.ts'
import { byEnd } from '../resources/timedSessions.ts'
import { todosOf } from '../resources/todos.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import type { ServerFeature } from './ServerFeature.ts'

interface FocusSession {
  todoId: string
  mode: string
  status: string
  plannedSeconds: number
  actualSeconds: number
  /** Missing in older records, which were always stored when the session ended. */
  endedAt?: string
}

const RECENT = 50

/** Only the end of a session is stored, so its start is computed. */
const withStart = ({ endedAt, ...session }: FocusSession & Stored) => {
  const end = endedAt ?? session.createdAt
  const startedAt = new Date(Date.parse(end) - session.actualSeconds * 1000).toISOString()
  return { ...session, startedAt, endedAt: end }
}

/** Routes for the focus page: a todo with its goal and history, and the latest sessions. */
function focusRoutes(world: World) {
  const todos = todosOf(world)
  const newestSessions = (userId: string) =>
    world.records.table<FocusSession>('focusSessions').all(userId).map(withStart).sort(byEnd)
  const sessionsOf = (userId: string, id: string) => newestSessions(userId).filter(({ todoId }) => todoId === id)

  return new Hono<SignedIn>()
    .get('/todos/sessions', (c) => {
      const recent = newestSessions(c.var.userId).slice(0, RECENT)
      return c.json(
        recent.map((session) => ({ ...session, todo: { title: todos.find(c.var.userId, session.todoId)?.title } })),
      )
    })
    .get('/todos/:id', (c) => {
      const { userId } = c.var
      const todo = findOwn(todos, userId, c.req.param('id'), '待办')
      const goal = listGoals(world, userId).find(({ id }) => id === todo.goalId)
      const keyResult = goal?.keyResults.find(({ id }) => id === todo.keyResultId)
      const pomodoros = sessionsOf(userId, todo.id)
      return c.json({
        ...todo,
        ...(goal && { goal: { id: goal.id, title: goal.title, description: goal.description } }),
        ...(keyResult && { keyResult: { text: keyResult.text, completed: keyResult.completed } }),
        ...(pomodoros.length && { pomodoros }),
      })
    })
    .get('/todos/:id/sessions', (c) => {
      const { id } = findOwn(todos, c.var.userId, c.req.param('id'), '待办')
      return c.json(sessionsOf(c.var.userId, id))
    })
}

export const focus: ServerFeature = { routes: focusRoutes }
