import { apiClient } from '@/core/http/apiClient'
import { withLocalFallback } from '@/core/http/localFallback'
import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { queued } from '@/core/http/writes'
import { generateUuid } from '@/core/storage/generateUuid'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { LocalTodo } from '@/localdata/db'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import {
  fillTodo,
  TODO_FIELDS,
  todoRepository,
  toLocalTodo,
  type ServerTodo,
} from '@/localdata/repositories/todoRepository'
import {
  changeRecord,
  deleteRecord,
  readAndCopy,
  listCopies,
  mustExist,
  offlineError,
  pickGiven,
  readRecord,
  resolveRecord,
  applyPendingChanges,
  withoutSyncFields,
  withUnsentChanges,
  write,
  writeRecord,
  type CallOptions,
  type Done,
} from './recordCalls'

export interface Todo extends ServerTodo {
  userId?: string
}

export type TodoInput = Pick<Todo, 'title' | 'date'> &
  Partial<Omit<Todo, 'id' | 'userId' | 'completedAt' | 'createdAt' | 'updatedAt'>>
export type TodoPatch = Partial<TodoInput>

export interface TodoOrder {
  id: string
  order: number
}

const NOT_HERE = '本地缓存中不存在该待办'

export const TodosApi = {
  getAllByGoal: (goalId: string): Promise<Todo[]> =>
    readOfGoal(
      goalId,
      (path) => apiClient.get(path),
      () => true,
    ),

  getByDate: (goalId: string, date: string): Promise<Todo[]> =>
    readOfGoal(
      goalId,
      (path) => apiClient.get(`${path}/by-date`, { date }),
      (todo) => todo.date === date,
    ),

  getAllByDate: (date: string): Promise<Todo[]> =>
    readTodos(
      { date },
      (userId) => todoRepository.getByDate(userId, date),
      (todo) => todo.date === date,
    ),

  getAllByRange: (startDate: string, endDate: string): Promise<Todo[]> =>
    readTodos(
      { startDate, endDate },
      (userId) => todoRepository.getByDateRange(userId, startDate, endDate),
      (todo) => todo.date >= startDate && todo.date <= endDate,
    ),

  getUntimed: (): Promise<Todo[]> =>
    readTodos(
      { untimed: 'true' },
      (userId) => todoRepository.getUntimed(userId),
      (todo) => !todo.time,
    ),

  async create(goalId: GoalId, input: TodoInput, options?: CallOptions): Promise<Todo> {
    const goal = await resolveGoal(goalId, options)
    // If only the response is lost, the todo is sent again later: the client id prevents a duplicate.
    const body = { ...input, clientId: input.clientId ?? generateUuid() }
    return writeRecord<Todo, Todo>(
      todoRepository,
      {
        send: async () => queued.post(todosPath(goal.id), body, timeoutFor(options)),
        store,
        async writeLocal(userId) {
          const { clientId } = body
          const fields = { ...fillTodo(body), goalId: goal.id ?? null, completedAt: null }
          return fromLocalTodo(await todoRepository.createLocalTodo({ ...fields, clientId, userId }))
        },
        refusal: '未登录，无法离线创建待办',
      },
      { ...options, isLocal: goal.isLocal },
    )
  },

  createStandalone: (body: TodoInput, options?: CallOptions): Promise<Todo> => TodosApi.create(null, body, options),

  async update(goalId: GoalId, id: string, body: TodoPatch, options?: CallOptions): Promise<Todo> {
    const goal = await resolveGoal(goalId, options)
    const nextGoal = await resolveGoal(body.goalId, options)
    const patch = nextGoal.id ? { ...body, goalId: nextGoal.id } : body
    return changeRecord<Todo, Todo, LocalTodo>(
      todoRepository,
      id,
      {
        send: async (serverId) =>
          queued.put(`${todosPath(goal.id)}/${pathSegment(serverId)}`, patch, timeoutFor(options)),
        store,
        async writeLocal() {
          const row = await todoRepository.updateLocalTodo(id, pickGiven(patch, TODO_FIELDS))
          return fromLocalTodo(mustExist(row, NOT_HERE))
        },
        refusal: '未登录，无法离线更新待办',
      },
      { ...options, isLocal: goal.isLocal || nextGoal.isLocal },
    )
  },

  async delete(goalId: GoalId, id: string, options?: CallOptions): Promise<Done> {
    const path = todosPath((await resolveGoal(goalId, options)).id)
    const send = async (each: string) => queued.delete<Done>(`${path}/${pathSegment(each)}`, timeoutFor(options))
    return deleteRecord(todoRepository, id, send, options)
  },

  async deleteMany(ids: string[], options?: CallOptions): Promise<{ count: number }> {
    const todos = await resolveTodos(ids, options)
    const known = todos.flatMap((todo) => (todo.isLocal ? [] : todo.id))
    return write(
      todoRepository,
      {
        send: () => queued.post<{ count: number }>('/todos/batch-delete', { ids: known }, timeoutFor(options)),
        async store() {
          for (const { id, isLocal } of todos) await (isLocal ? todoRepository.delete(id) : todoRepository.forget(id))
        },
        async writeLocal() {
          for (const { id } of todos) await todoRepository.delete(id)
          return { count: ids.length }
        },
      },
      { ...options, isLocal: !known.length },
    )
  },

  /** If the user sorts the todos offline, the new order is stored only on this device and never sent. */
  async reorder(goalId: GoalId, items: TodoOrder[], options?: CallOptions): Promise<unknown> {
    const goal = await resolveGoal(goalId, options)
    const todos = await resolveTodos(
      items.map((item) => item.id),
      options,
    )
    const known = items.flatMap(({ order }, at) => (todos[at]!.isLocal ? [] : { id: todos[at]!.id, order }))
    const reorderCopies = () => todoRepository.reorder(items)
    return write(
      todoRepository,
      {
        send: async () => queued.put(`${todosPath(goal.id)}/reorder`, { items: known }, timeoutFor(options)),
        store: reorderCopies,
        writeLocal: reorderCopies,
      },
      { ...options, isLocal: !known.length },
    )
  },

  getById: (id: string): Promise<Todo> =>
    readRecord(todoRepository, id, {
      request: (serverId) => apiClient.get(`/todos/${pathSegment(serverId)}`),
      toRow: toLocalTodo,
      show: fromLocalTodo,
      refusal: offlineError(NOT_HERE),
    }),

  /** The todo with the changes that this device has not sent yet. Undefined if it was deleted on this device. */
  withUnsentChanges: <Shown extends { id: string }>(todo: Shown): Promise<Shown | undefined> =>
    withUnsentChanges(todoRepository, todo, ({ title, completed }) => ({ title, completed })),

  /** A repeated request with the same `clientId` creates no second session. */
  createSession: async (todoId: string, session: object & { clientId: string }) =>
    refreshAfter(queued.post<unknown>(`/todos/${pathSegment(todoId)}/sessions`, session), 'todos'),
  getSessions: async <T>(todoId: string) => apiClient.get<T>(`/todos/${pathSegment(todoId)}/sessions`),
  getRecentSessions: async <T>() => unwrapData(await typedApiClient.GET<T>('/todos/sessions')),
}

/**
 * The timeout of a write. On a bad connection a request may hang for a minute, and the todo would be lost if the app is
 * closed meanwhile. So after ten seconds the todo is stored on this device and sent later. When the sync sends a stored
 * todo (`serverOnly`), it can't be lost, so the default timeout applies.
 */
const timeoutFor = ({ serverOnly }: CallOptions = {}): number | undefined => (serverOnly ? undefined : 10_000)

type GoalId = string | null | undefined

const todosPath = (goalId: GoalId): string => (goalId ? `/goals/${pathSegment(goalId)}/todos` : '/todos')

/**
 * Returns the id that the server uses for a goal. `isLocal` means that the goal exists only on this device. Changes of
 * its todos are then stored here too, and sent after the goal.
 */
async function resolveGoal(
  goalId: GoalId,
  { serverOnly }: CallOptions = {},
): Promise<{ id?: string; isLocal: boolean }> {
  if (!goalId || serverOnly) return { id: goalId ?? undefined, isLocal: false }
  return resolveRecord(goalRepository, goalId)
}

const resolveTodos = (ids: string[], { serverOnly }: CallOptions = {}) =>
  Promise.all(ids.map(async (id) => (serverOnly ? { id, isLocal: false } : resolveRecord(todoRepository, id))))

type IsListed = (todo: LocalTodo) => boolean

const readTodos = (
  query: Record<string, string>,
  read: (userId: string) => Promise<LocalTodo[]>,
  isListed: IsListed,
): Promise<Todo[]> =>
  withLocalFallback(
    async () => {
      const ask = () => todoRepository.readServer(() => apiClient.get<Todo[]>('/todos', query))
      return applyPendingChanges(todoRepository, await readAndCopy(todoRepository, toLocalTodo, ask), {
        show: fromLocalTodo,
        isListed,
      })
    },
    () => listCopies(todoRepository, read, fromLocalTodo),
  )

async function readOfGoal(
  goalId: string,
  request: (path: string) => Promise<Todo[]>,
  isWanted: IsListed,
): Promise<Todo[]> {
  const goal = await resolveRecord(goalRepository, goalId)
  const isListed: IsListed = (todo) => todo.goalId === goal.id && isWanted(todo)
  const read = async () => (await todoRepository.getByGoal(goal.id)).filter(isWanted)
  const readCopies = () => listCopies(todoRepository, read, fromLocalTodo)
  if (goal.isLocal) return (await readCopies()) ?? []
  return withLocalFallback(async () => {
    const ask = () => todoRepository.readServer(() => request(todosPath(goal.id)))
    const todos = await readAndCopy(todoRepository, toLocalTodo, ask)
    return applyPendingChanges(todoRepository, todos, { show: fromLocalTodo, isListed })
  }, readCopies)
}

const store = (todo: Todo, userId: string, askedAt: number) =>
  todoRepository.importFromServer([toLocalTodo(todo, userId)], askedAt)

function fromLocalTodo(row: LocalTodo): Todo {
  return {
    ...withoutSyncFields(row),
    userId: getCurrentUserId() ?? undefined,
    type: row.type ?? 'task',
    workoutPlanId: row.workoutPlanId ?? null,
    createdAt: row.createdAt.toISOString(),
    updatedAt: row.updatedAt.toISOString(),
  }
}
