import { runExclusive } from '@/core/storage/runExclusive'
import { monthOf } from '@/core/text/calendarDays'
import { writeLocalFirstAndNotify, type LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { notifyLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import { peekQueryCache, readQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { TodosApi, type Todo } from '@/services/TodosApi'

/**
 * The cached lists of todos that several screens share. A change made on this device is shown in all of them at once. A
 * list isn't loaded until all changes have been sent, because it would not contain them.
 */

const schema = 1

const policy = { isWholeOffline: true }

/** The changes that are being sent. A list that is loaded meanwhile would not contain them. */
const pendingChanges = new Set<Promise<unknown>>()
let changeCount = 0

export async function waitForPendingChanges(): Promise<void> {
  while (pendingChanges.size) await Promise.all(pendingChanges)
}

/** Loads todos for a list that is kept outside this file. If a change begins meanwhile, they are loaded again. */
export async function readWithChanges<T>(read: () => Promise<T>): Promise<T> {
  await waitForPendingChanges()
  const before = changeCount
  const found = await read()
  return before === changeCount ? found : readWithChanges(read)
}

export function todosOfDay(date: string): LocalFirstQuery<Todo[]> {
  const read = async () => {
    await waitForPendingChanges()
    // Sorted, because todos that are not synced yet come first in the response. After the sync they would move down.
    return (await TodosApi.getAllByDate(date)).sort(inOrder)
  }
  return {
    key: ['todos', 'day', { date }],
    schema,
    policy,
    fetcher: read,
    offlineFallback: read,
  }
}

/** The todos of a date's month, for the counts in the calendar. */
export function todosOfMonth(date: string): LocalFirstQuery<Todo[]> {
  const { first, last } = monthOf(date)
  const read = async () => {
    await waitForPendingChanges()
    return TodosApi.getAllByRange(first, last)
  }
  return { key: ['todos', 'month', { first }], schema, policy, fetcher: read, offlineFallback: read }
}

/**
 * Returns a day's todos from the cached list of its month, or undefined if that list isn't in memory or has no todos
 * for the day.
 */
export function peekDayInMonth(date: string): Todo[] | undefined {
  const month = peekQueryCache<Todo[]>(todosOfMonth(date).key, schema)
  const todos = month?.payload.filter((todo) => todo.date === date).sort(inOrder)
  return todos?.length ? todos : undefined
}

/** The last order number that a new todo got, for each day. The cached list may not contain this todo yet. */
const lastOrders = new Map<string, number>()

/**
 * The order number for a new todo, which comes last in the list of its day. The calls run one after another, so todos
 * created quickly keep their order.
 */
export const nextOrder = (date: string): Promise<number> =>
  runExclusive('next-todo-order', async () => {
    const cached = await readQueryCache<Todo[]>(todosOfDay(date).key, { schema })
    const order = Math.max(lastOrders.get(date) ?? -1, ...(cached?.payload ?? []).map((todo) => todo.order)) + 1
    lastOrders.set(date, order)
    return order
  })

/** A new todo has no `before`, a deleted one no `after`. */
export interface TodoChange {
  before?: Todo
  after?: Todo
}

type ChangeListener = (changes: readonly TodoChange[]) => void
const listeners = new Set<ChangeListener>()

/** Calls `listener` with each change, for lists that are kept elsewhere, such as in a card in the chat. */
export function onTodoChanges(listener: ChangeListener): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/**
 * A key that stays the same when a todo created offline gets its id from the server. With the id as React key, an open
 * editor below the todo's row would lose its input.
 */
export const keyOf = ({ clientId, id }: Todo): string => clientId ?? id

/**
 * The todos that were deleted on this device or are being deleted. If another change to them fails, undoing it must not
 * bring them back.
 */
const deleted = new Set<string>()
export const isDeletedHere = (todo: Todo): boolean => deleted.has(keyOf(todo))

/** Shows the changes, sends them, and undoes them if that fails. */
export async function changeTodos<T>(changes: readonly TodoChange[], send: () => Promise<T>): Promise<T> {
  const deletedKeys = changes.flatMap(({ before, after }) => (before && !after ? keyOf(before) : []))
  // A todo that was deleted earlier and is changed now must exist again, so it no longer counts as deleted.
  for (const { after } of changes) if (after) deleted.delete(keyOf(after))
  deletedKeys.forEach((key) => deleted.add(key))
  const sending = send()
  const settled = sending.catch(() => undefined)
  pendingChanges.add(settled)
  changeCount += 1
  void settled.then(() => pendingChanges.delete(settled))
  try {
    await show(changes)
    return await sending
  } catch (failure) {
    deletedKeys.forEach((key) => deleted.delete(key))
    const living = changes.filter(({ before }) => !before || !isDeletedHere(before))
    await show(living.map(({ before, after }) => ({ before: after, after: before })))
    throw failure
  }
}

const datesOf = (changes: readonly TodoChange[]): Set<string> =>
  new Set(changes.flatMap(({ before, after }) => [before?.date ?? [], after?.date ?? []].flat()))

async function show(changes: readonly TodoChange[]): Promise<void> {
  for (const listener of listeners) listener(changes)
  const dates = [...datesOf(changes)]
  const months = new Set(dates.map((date) => monthOf(date).first))
  await Promise.all([
    ...dates.map((date) => showIn(todosOfDay(date), changes, (todo) => todo.date === date)),
    ...[...months].map((first) => showIn(todosOfMonth(first), changes, (todo) => monthOf(todo.date).first === first)),
  ])
}

async function showIn(
  { key }: LocalFirstQuery<Todo[]>,
  changes: readonly TodoChange[],
  isListed: (todo: Todo) => boolean,
): Promise<void> {
  await readQueryCache(key, { schema })
  // `readQueryCache` has loaded the list into memory, but another change may have arrived meanwhile. So the list is
  // read from memory again, and written without an `await` in between.
  const cached = peekQueryCache<Todo[]>(key, schema)
  if (!cached) return
  const written = writeLocalFirstAndNotify(key, applyTodoChanges(cached.payload, changes, isListed), { schema })
  // The list in memory is up to date already, so the screens need not wait for the database.
  notifyLocalFirstInvalidation('todos')
  await written
}

export const inOrder = (one: Todo, other: Todo): number => one.order - other.order

/**
 * Also compares the `clientId`: a todo created offline gets a new id from the server, while a screen may still have the
 * old one.
 */
const isSame = (one: Todo, other: Todo): boolean =>
  one.id === other.id || (!!one.clientId && one.clientId === other.clientId)

/**
 * Applies the changes to a list and sorts it. Only the changed fields of a todo are replaced, so that two changes made
 * at the same time don't undo each other.
 */
export function applyTodoChanges(
  todos: readonly Todo[],
  changes: readonly TodoChange[],
  isListed: (todo: Todo) => boolean,
): Todo[] {
  const changed = [...todos]
  for (const { before, after } of changes) {
    const at = changed.findIndex((todo) => isSame(todo, (before ?? after)!))
    const known = changed[at]
    const now = known && before && after ? { ...known, ...differences(before, after) } : after
    const shown = now && isListed(now) ? [now] : []
    if (known) changed.splice(at, 1, ...shown)
    else changed.push(...shown)
  }
  return changed.sort(inOrder)
}

const differences = (before: Todo, after: Todo): Partial<Todo> =>
  Object.fromEntries(Object.entries(after).filter(([field, value]) => before[field as keyof Todo] !== value))
