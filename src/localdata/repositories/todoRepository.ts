import Dexie from 'dexie'
import { db, type LocalTodo } from '../db'
import type { NewRow } from './LocalRepository'
import type { ServerRow } from './mergeServerRow'
import { SyncedRepository } from './SyncedRepository'

/** A todo as the server sends it. */
export type ServerTodo = Omit<NewRow<LocalTodo>, 'userId'> & { id: string; createdAt: string; updatedAt: string }

const inOrder = (one: LocalTodo, other: LocalTodo): number => one.order - other.order

class TodoRepository extends SyncedRepository<LocalTodo> {
  createLocalTodo = (fields: NewRow<LocalTodo>) => this.createLocal(fields)
  updateLocalTodo = (id: string, changes: Partial<NewRow<LocalTodo>>) => this.updateLocal(id, changes)

  getByDate = async (userId: string, date: string): Promise<LocalTodo[]> =>
    (await this.getByDateRange(userId, date, date)).sort(inOrder)

  getByDateRange(userId: string, from: string, to: string): Promise<LocalTodo[]> {
    const inRange = () => this.table.where('date').between(from, to, true, true)
    return this.list(() =>
      inRange()
        .and((todo) => todo.userId === userId)
        .toArray(),
    )
  }

  /** A todo without a time stands in no index of times: keys alone tell which ones to read. */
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

  /** Only this device's order: nothing is queued for the server. */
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
    id: todo.id,
    ...(todo.clientId && { clientId: todo.clientId }),
    userId,
    goalId: todo.goalId,
    keyResultId: todo.keyResultId,
    title: todo.title,
    date: todo.date,
    time: todo.time,
    endTime: todo.endTime,
    completed: todo.completed,
    completedAt: todo.completedAt,
    estimatedSeconds: todo.estimatedSeconds,
    pomodoroMode: todo.pomodoroMode,
    focusMode: todo.focusMode,
    pomodoroCount: todo.pomodoroCount,
    pomodoroFocusMinutes: todo.pomodoroFocusMinutes,
    pomodoroBreakMinutes: todo.pomodoroBreakMinutes,
    ringtoneId: todo.ringtoneId,
    ringtoneEnabled: todo.ringtoneEnabled,
    vibrationEnabled: todo.vibrationEnabled,
    order: todo.order,
    type: todo.type,
    workoutPlanId: todo.workoutPlanId,
    createdAt: new Date(todo.createdAt),
    updatedAt: new Date(todo.updatedAt),
  }
}
