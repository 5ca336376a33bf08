import { runExclusive } from '@/core/storage/runExclusive'
import { monthOf } from '@/core/text/calendarDays'
import { notifyLocalFirstInvalidation } from '@/localdata/queryCache/letCopiesAge'
import { writeLocalFirstAndNotify, type LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { peekQueryCache, readQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { TodosApi, type Todo } from '@/services/TodosApi'

/**
 * The lists of todos that several screens share. A change made on this device stands in all of them at once; the
 * server's list, or without a link the device's own, follows when the change has been sent.
 */

const schema = 1

/** The assistant, or another device, may have made todos since. The copy stands there meanwhile. */
const AS_IT_IS_NOW = { eachVisit: true, isWholeOffline: true }

/** Changes on their way. A list that is asked for meanwhile would come without them. */
const underWay = new Set<Promise<unknown>>()
let begun = 0

export async function changesSent(): Promise<void> {
  while (underWay.size) await Promise.all(underWay)
}

/** Reads todos for a list that is kept elsewhere. A change that begins meanwhile has it read again. */
export async function readWithChanges<T>(read: () => Promise<T>): Promise<T> {
  await changesSent()
  const before = begun
  const found = await read()
  return before === begun ? found : readWithChanges(read)
}

export function todosOfDay(date: string): LocalFirstQuery<Todo[]> {
  const read = async () => {
    await changesSent()
    // What still waits for the server comes first; it would move down as soon as that has heard of it.
    return (await TodosApi.getAllByDate(date)).sort(inOrder)
  }
  return {
    key: ['todos', 'day', { date }],
    schema,
    policy: AS_IT_IS_NOW,
    fetcher: read,
    offlineFallback: read,
  }
}

/** For the counts in the calendar. */
export function todosOfMonth(date: string): LocalFirstQuery<Todo[]> {
  const { first, last } = monthOf(date)
  const read = async () => {
    await changesSent()
    return TodosApi.getAllByRange(first, last)
  }
  return { key: ['todos', 'month', { first }], schema, policy: AS_IT_IS_NOW, fetcher: read, offlineFallback: read }
}

/** A day's todos as the list of its month last had them, if that is in memory and has any. */
export function peekDayInMonth(date: string): Todo[] | undefined {
  const month = peekQueryCache<Todo[]>(todosOfMonth(date).key, schema)
  const todos = month?.payload.filter((todo) => todo.date === date).sort(inOrder)
  return todos?.length ? todos : undefined
}

/** The last place given away on each day: its todo may still be on its way. */
const lastOrders = new Map<string, number>()

/** The place after all others of a day. Who asks first gets the first, though the first reading takes longest. */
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

/** For lists that are kept elsewhere, such as a card's in the chat. */
export function onTodoChanges(listener: ChangeListener): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Stays when a todo made without a link gets the server's id: an editor below its row would begin anew. */
export const keyOf = ({ clientId, id }: Todo): string => clientId ?? id

/** Deleted here, or about to be. What else was on its way for them may fail, and must not bring them back. */
const deleted = new Set<string>()
export const isDeletedHere = (todo: Todo): boolean => deleted.has(keyOf(todo))

/** Shows the changes, sends them, and takes them back when that fails. */
export async function changeTodos<T>(changes: readonly TodoChange[], send: () => Promise<T>): Promise<T> {
  const unwanted = changes.flatMap(({ before, after }) => (before && !after ? keyOf(before) : []))
  // What is changed stands there, perhaps again: it may have come back from the trash.
  for (const { after } of changes) if (after) deleted.delete(keyOf(after))
  unwanted.forEach((key) => deleted.add(key))
  const sending = send()
  const settled = sending.catch(() => undefined)
  underWay.add(settled)
  begun += 1
  void settled.then(() => underWay.delete(settled))
  try {
    await show(changes)
    return await sending
  } catch (failure) {
    unwanted.forEach((key) => deleted.delete(key))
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
  // Read again, in one step with the writing: another change may have come while the database answered.
  const cached = peekQueryCache<Todo[]>(key, schema)
  if (!cached) return
  const written = writeLocalFirstAndNotify(key, applyTodoChanges(cached.payload, changes, isListed), { schema })
  // The list stands in memory already; the screens need not wait for the database.
  notifyLocalFirstInvalidation('todos')
  await written
}

export const inOrder = (one: Todo, other: Todo): number => one.order - other.order

/** A todo made without a link changes its id once the server has it; a screen may still hold the older one. */
const isSame = (one: Todo, other: Todo): boolean =>
  one.id === other.id || (!!one.clientId && one.clientId === other.clientId)

/** A list after the changes, in its order. Only what was changed is taken over: a todo may change twice at once. */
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
