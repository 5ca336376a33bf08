import { toast } from 'sonner'
import { createCompanionFeedback } from '@/companion/companionCues'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { runExclusive } from '@/core/storage/runExclusive'
import { changedFields } from '@/services/changedFields'
import { createOnce } from '@/services/createOnce'
import { TodosApi, type Todo, type TodoInput, type TodoPatch } from '@/services/TodosApi'
import { CountdownStore } from '../../focus/CountdownStore'
import { reapplyMove } from '../../reapplyMove'
import { changeTodos, inOrder, isDeletedHere, keyOf, nextOrder } from './todoLists'

/**
 * The actions on todos, for all screens. A change is shown at once. If it fails, it is undone, the user sees a message,
 * and the error is thrown again, so that a form can stay open with its input.
 */

const SAVE_FAILED = '保存失败，请重试'
const DELETE_FAILED = '删除失败，请重试'

async function attempt<T>(work: Promise<T>, log: string, notice = SAVE_FAILED): Promise<T> {
  try {
    return await work
  } catch (failure) {
    appLogger.error(`[Todos] ${log}`, { error: failureText(failure) })
    toast.error(outcomeText(failure, notice))
    throw failure
  }
}

const patched = (todo: Todo, patch: TodoPatch): Todo => ({ ...todo, ...patch })

async function update(todo: Todo, patch: TodoPatch): Promise<Todo> {
  const after = patched(todo, patch)
  try {
    return await changeTodos([{ before: todo, after }], () => TodosApi.update(todo.goalId, todo.id, patch))
  } catch (failure) {
    if (isDeletedHere(todo)) return after
    throw failure
  }
}

export async function createTodo(goalId: string | null, input: TodoInput): Promise<Todo> {
  // Without an order, the todo would come before those that the user has sorted.
  const order = await nextOrder(input.date)
  // If the app is closed during the request, the form contains the todo again. Saving it then creates no second one.
  const creating = createOnce(JSON.stringify([goalId, input]), (clientId) =>
    TodosApi.create(goalId, { order, ...input, clientId }),
  )
  const todo = await attempt(creating, 'Failed to create todo')
  await changeTodos([{ after: todo }], () => Promise.resolve())
  return todo
}

export async function saveTodo(todo: Todo, patch: TodoPatch): Promise<Todo> {
  const changes = changedFields(todo, patch)
  return Object.keys(changes).length ? attempt(update(todo, changes), 'Failed to update todo') : todo
}

export async function toggleTodo(todo: Todo): Promise<Todo> {
  const tellCompanion = createCompanionFeedback('assistant')
  const completed = !todo.completed
  const saving = attempt(update(todo, { completed }), 'Failed to toggle todo')
  saving.then(
    () => completed && tellCompanion('celebrate'),
    () => tellCompanion('notice'),
  )
  return saving
}

async function remove(todos: readonly Todo[], send: () => Promise<unknown>, log: string): Promise<void> {
  await attempt(
    changeTodos(
      todos.map((before) => ({ before })),
      send,
    ),
    log,
    DELETE_FAILED,
  )
  // Ends the countdown of a deleted todo. Otherwise it would go on and ring, although its time can't be recorded.
  const { todoId, restart } = CountdownStore.getState()
  if (todos.some(({ id }) => id === todoId)) restart()
}

export const deleteTodo = (todo: Todo) =>
  remove([todo], () => TodosApi.delete(todo.goalId, todo.id), 'Failed to delete todo')

export const deleteTodos = (todos: readonly Todo[]) =>
  remove(todos, () => TodosApi.deleteMany(todos.map(({ id }) => id)), 'Failed to delete todos')

export const moveTodoToDate = (todo: Todo, date: string) =>
  attempt(update(todo, { date }), 'Failed to move todo to another day', '切换日期失败，请重试')

export interface TimeSlot {
  time: string
  endTime: string
}

export const changeTodoTime = (todo: Todo, { time, endTime }: TimeSlot) =>
  attempt(update(todo, { time, endTime }), 'Failed to change the time of a todo')

export const assignTodoToSlot = (todo: Todo, { time, endTime }: TimeSlot) =>
  attempt(update(todo, { time, endTime }), 'Failed to put a todo into a slot', '安排失败，请重试')

export const unscheduleTodo = (todo: Todo) =>
  attempt(update(todo, { time: null, endTime: null }), 'Failed to unschedule todo', '取消安排失败，请重试')

/**
 * Saves a new order for the todos of a goal, or for those without one. If `dropped` comes from another goal, its goal
 * is changed first.
 */
export async function arrangeTodos(
  dropped: Todo,
  { goalId, order }: { goalId: string | null; order: readonly Todo[] },
) {
  const isNewHere = (dropped.goalId || null) !== goalId
  const changes = order.map((before, at) => ({
    before,
    after: { ...before, order: at, ...(before.id === dropped.id && { goalId }) },
  }))
  // The keys of all todos in this list. They can't be found by `goalId` alone, because todos of deleted goals are
  // listed together with those without a goal.
  const keys = new Set(order.map(keyOf))
  const send = () =>
    // Only one move is sent at a time. It is applied to the server's current order, so that it doesn't undo how another
    // device has sorted the todos meanwhile.
    runExclusive('todo-order', async () => {
      if (isNewHere) await TodosApi.update(dropped.goalId, dropped.id, { goalId })
      const known = await TodosApi.getAllByDate(dropped.date)
      const now = known.filter((todo) => keys.has(keyOf(todo)) || (todo.goalId || null) === goalId).sort(inOrder)
      const ids = new Map([...order, ...now].map((todo) => [keyOf(todo), todo.id]))
      const placed = reapplyMove(now.map(keyOf), [...keys], keyOf(dropped))
      await TodosApi.reorder(
        goalId,
        placed.map((key, at) => ({ id: ids.get(key)!, order: at })),
      )
    })
  await attempt(changeTodos(changes, send), 'Failed to arrange todos')
}
