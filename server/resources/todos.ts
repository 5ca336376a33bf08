/** The routes of todos, under "/todos" and, for those of a goal, also under that goal. */
import { Hono } from 'hono'
import { badRequest } from '../http/errors.ts'
import { readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { findOwn, insertOnce, withoutServerFields } from './collection.ts'
import { goalsOf } from './goals.ts'
import { readDuration, readEnd } from './timedSessions.ts'
import { findNotDeleted } from './trash.ts'

interface TodoFields {
  clientId?: string
  goalId: string | null
  keyResultId: string | null
  title: string
  date: string
  time: string | null
  endTime: string | null
  completed: boolean
  completedAt: string | null
  estimatedSeconds: number | null
  pomodoroMode: string | null
  focusMode: string | null
  pomodoroCount: number | null
  pomodoroFocusMinutes: number | null
  pomodoroBreakMinutes: number | null
  ringtoneId: string | null
  ringtoneEnabled: boolean | null
  vibrationEnabled: boolean | null
  order: number
  type: string
  workoutPlanId: string | null
}
export type Todo = TodoFields & Stored
interface FocusSession {
  todoId: string
  actualSeconds: number
  endedAt: string
}

export const todosOf = (world: World) => world.records.table<TodoFields>('todos')

const inOrder = (todos: Todo[]) => todos.sort((a, b) => a.order - b.order)

export function newTodo(body: Partial<TodoFields> & Pick<TodoFields, 'date'>, goalId: string | null): TodoFields {
  return {
    title: '',
    time: null,
    endTime: null,
    keyResultId: null,
    completedAt: body.completed ? new Date().toISOString() : null,
    estimatedSeconds: null,
    pomodoroMode: null,
    focusMode: null,
    pomodoroCount: null,
    pomodoroFocusMinutes: null,
    pomodoroBreakMinutes: null,
    ringtoneId: null,
    ringtoneEnabled: null,
    vibrationEnabled: null,
    workoutPlanId: null,
    ...body,
    completed: body.completed ?? false,
    order: body.order ?? 0,
    type: body.type ?? 'task',
    goalId: goalId ?? body.goalId ?? null,
  }
}

function readTodo(body: Partial<TodoFields>): Partial<TodoFields> {
  if (body.date !== undefined && !/^\d{4}-\d{2}-\d{2}$/.test(body.date)) throw badRequest('日期格式不正确')
  return withoutServerFields(body)
}

export function todoRoutes(world: World) {
  const table = todosOf(world)
  const sessions = world.records.table<FocusSession>('focusSessions')
  const find = (userId: string, id: string) => findOwn(table, userId, id, '待办')

  /** The routes that "/todos" and "/goals/{goalId}/todos" have in common. */
  const shared = () => {
    const routes = new Hono<SignedIn>()
    const readGoalId = (userId: string, goalId?: string) =>
      goalId ? findNotDeleted(goalsOf(world), userId, goalId, '目标').id : null

    routes.post('/', async (c) => {
      const goalId = readGoalId(c.var.userId, c.req.param('goalId' as never))
      const date = userClock(world, c.var.userId).day()
      const fields = newTodo({ date, ...readTodo(await readBody<TodoFields>(c)) }, goalId)
      const { record, isNew } = insertOnce(table, c.var.userId, fields)
      return c.json(record, isNew ? 201 : 200)
    })
    routes.put('/reorder', async (c) => {
      const { items = [] } = await readBody<{ items: { id: string; order: number }[] }>(c)
      // Todos that another device has deleted meanwhile are skipped.
      table.updateMany(c.var.userId, new Map(items.map(({ id, order }) => [id, { order }])))
      return c.json({ message: 'ok' })
    })
    routes.put('/:id', async (c) => {
      const todo = find(c.var.userId, c.req.param('id'))
      const changes = readTodo(await readBody<TodoFields>(c))
      if (changes.completed !== undefined && changes.completed !== todo.completed)
        changes.completedAt = changes.completed ? new Date().toISOString() : null
      return c.json(table.update(todo, changes))
    })
    routes.delete('/:id', (c) => {
      table.remove(find(c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })
    return routes
  }

  const plain = new Hono<SignedIn>()
  plain.get('/', (c) => {
    const { date, startDate = '', endDate = '9999', untimed } = c.req.query()
    const isAsked = (todo: Todo) =>
      (date ? todo.date === date : todo.date >= startDate && todo.date <= endDate) && (!untimed || todo.time === null)
    return c.json(inOrder(table.all(c.var.userId).filter(isAsked)))
  })
  plain.post('/batch-delete', async (c) => {
    const { ids = [] } = await readBody<{ ids: string[] }>(c)
    const found = ids.flatMap((id) => table.find(c.var.userId, id) ?? [])
    found.forEach((todo) => table.remove(todo))
    return c.json({ count: found.length })
  })
  plain.post('/:id/sessions', async (c) => {
    const { id: todoId } = find(c.var.userId, c.req.param('id'))
    const body = await readBody<FocusSession>(c)
    const actualSeconds = readDuration(body.actualSeconds, '这次专注的时长不正确')
    const session = { ...body, actualSeconds, endedAt: readEnd(body.endedAt), todoId }
    return c.json(insertOnce(sessions, c.var.userId, session).record, 201)
  })

  const ofGoal = new Hono<SignedIn>()
  const todosOfGoal = (userId: string, goalId: string) =>
    inOrder(table.all(userId).filter((todo) => todo.goalId === goalId))
  ofGoal.get('/', (c) => c.json(todosOfGoal(c.var.userId, c.req.param('goalId' as never))))
  ofGoal.get('/by-date', (c) => {
    const todos = todosOfGoal(c.var.userId, c.req.param('goalId' as never))
    return c.json(todos.filter((todo) => todo.date === c.req.query('date')))
  })

  return new Hono<SignedIn>()
    .route('/todos', plain.route('/', shared()))
    .route('/goals/:goalId/todos', ofGoal.route('/', shared()))
}
