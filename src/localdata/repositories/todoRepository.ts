import Dexie from 'dexie'
import { db, type LocalTodo, type SyncFields } from '../db'
import type { NewRow } from './LocalRepository'
import { pickFields, type ServerRow } from './mergeServerRow'
import { SyncedRepository } from './SyncedRepository'

/** A todo as the server sends it. */
export type ServerTodo = Omit<NewRow<LocalTodo>, 'userId'> & { id: string; createdAt: string; updatedAt: string }

/** The fields that the app sends. The server sets `completedAt` itself. */
type TodoFields = Omit<LocalTodo, keyof SyncFields | 'completedAt'>

/**
 * The default values of a new todo. Local copies, offline changes and the push take their fields from this list: a
 * field missing here would be lost offline.
 */
const NEW_TODO: Required<TodoFields> = {
  goalId: null,
  keyResultId: null,
  title: '',
  date: '',
  time: null,
  endTime: null,
  completed: false,
  estimatedSeconds: null,
  pomodoroMode: null,
  focusMode: null,
  pomodoroCount: null,
  pomodoroFocusMinutes: null,
  pomodoroBreakMinutes: null,
  ringtoneId: null,
  ringtoneEnabled: null,
  vibrationEnabled: null,
  order: 0,
  type: 'task',
  workoutPlanId: null,
}

export const TODO_FIELDS = Object.keys(NEW_TODO) as (keyof TodoFields)[]

/** All fields of a todo. Missing ones get their default value. */
export const fillTodo = (given: Partial<TodoFields>): TodoFields =>
  Object.fromEntries(TODO_FIELDS.map((name) => [name, given[name] ?? NEW_TODO[name]])) as unknown as TodoFields

/** Sorts todos of equal order by age, as the server does. Otherwise they would change places offline. */
const inOrder = (one: LocalTodo, other: LocalTodo): number =>
  one.order - other.order || one.createdAt.getTime() - other.createdAt.getTime()

class TodoRepository extends SyncedRepository<LocalTodo> {
  createLocalTodo = (fields: NewRow<LocalTodo>) => this.createLocal(fields)
  updateLocalTodo = (id: string, changes: Partial<NewRow<LocalTodo>>) => this.updateLocal(id, changes)

  getByDate = (userId: string, date: string): Promise<LocalTodo[]> => this.getByDateRange(userId, date, date)

  async getByDateRange(userId: string, from: string, to: string): Promise<LocalTodo[]> {
    const inRange = () => this.table.where('date').between(from, to, true, true)
    const todos = await this.list(() =>
      inRange()
        .and((todo) => todo.userId === userId)
        .toArray(),
    )
    return todos.sort(inOrder)
  }

  /**
   * Reads the todos that have no time. The index `[userId+time]` doesn't contain them, so the ids of all todos are
   * read, and those in the index are left out.
   */
  async getUntimed(userId: string): Promise<LocalTodo[]> {
    const todos = await this.list(async () => {
      const [all, timed] = await Promise.all([
        this.table.where('userId').equals(userId).primaryKeys(),
        this.table.where('[userId+time]').between([userId, Dexie.minKey], [userId, Dexie.maxKey]).primaryKeys(),
      ])
      const isTimed = new Set(timed)
      const rows = await this.table.bulkGet(all.filter((id) => !isTimed.has(id)))
      return rows.filter((row) => row !== undefined)
    })
    return todos.sort(inOrder)
  }

  getByGoal = async (goalId: string): Promise<LocalTodo[]> =>
    (await this.list(() => this.table.where('goalId').equals(goalId).toArray())).sort(inOrder)

  /** Changes the order on this device only. Nothing is queued for the server. */
  reorder(items: readonly { id: string; order: number }[]): Promise<void> {
    return this.change(async () => {
      for (const { id, order } of items) {
        const todo = await this.locate(id)
        if (todo) await this.table.put({ ...todo, order })
      }
    })
  }
}

export const todoRepository = new TodoRepository(db.todos, 'todo', 'todos')

export function toLocalTodo(todo: ServerTodo, userId: string): ServerRow<LocalTodo> {
  return {
    ...pickFields(todo, TODO_FIELDS),
    id: todo.id,
    ...(todo.clientId && { clientId: todo.clientId }),
    userId,
    completedAt: todo.completedAt,
    createdAt: new Date(todo.createdAt),
    updatedAt: new Date(todo.updatedAt),
  }
}
