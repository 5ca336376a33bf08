import { isNotFound } from '@/core/http/ApiError'
import { inTime } from '../inTime'
import { dropRunning, notifyLocalFirstInvalidation, type Rewrite } from './letCopiesAge'
import { changeQueryCacheNamespace } from './queryCacheStore'
import { changing } from './recordsChanged'

/** What may name a thing in a list. */
const NAMES = ['id', 'fileId', 'token', 'webPageToken']

const isPlain = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** What is left of a list, or of a page with lists in it; the same object when nothing of it is gone. */
export function without<T>(gone: ReadonlySet<string>, data: T): T {
  return gone.size ? (leave(gone, data) as T) : data
}

function leave(gone: ReadonlySet<string>, data: unknown): unknown {
  if (Array.isArray(data)) {
    const left = data.filter((each) => !isPlain(each) || !NAMES.some((name) => gone.has(each[name] as string)))
    const changed = left.map((each) => leave(gone, each))
    return left.length === data.length && changed.every((each, at) => each === data[at]) ? data : changed
  }
  if (!isPlain(data)) return data
  const fields = Object.entries(data)
  const left = fields.map(([name, value]) => [name, leave(gone, value)] as const)
  if (left.every(([, value], at) => value === fields[at]![1])) return data
  const countOf = (value: unknown) => (Array.isArray(value) ? value.length : 0)
  const missing = left.reduce((sum, [, value], at) => sum + countOf(fields[at]![1]) - countOf(value), 0)
  const total = typeof data.total === 'number' && { total: Math.max(0, data.total - missing) }
  return { ...Object.fromEntries(left), ...total }
}

/**
 * Takes deleted things out of every kept answer of a namespace. Without a link its lists open as before, only without
 * them.
 */
export async function takeOutOfCopies(namespace: string, ids: readonly string[]): Promise<void> {
  const gone = new Set(ids)
  // An answer on its way still has them.
  dropRunning(namespace)
  await rewriteCopies(namespace, (payload) => without(gone, payload))
}

/**
 * Gives back a deletion. The lists lose the thing with it, before they are asked for again: over a slow link it would
 * stand there for long, as if nothing had happened. The screen of the thing itself is told last, and has time to leave.
 */
export function removing<T>(write: Promise<T>, namespace: string, id: string): Promise<T> {
  const takeOut = () => takeOutOfCopies(namespace, [id])
  const removal = write.then(
    async (answer) => {
      await takeOut()
      return answer
    },
    async (failure: unknown) => {
      if (isNotFound(failure)) await takeOut()
      throw failure
    },
  )
  return changing(removal, namespace)
}

/**
 * Writes what was changed of one thing into every kept answer of a namespace: its lists show it at once, also without a
 * link.
 */
export async function changeInCopies(
  namespace: string,
  id: string,
  changesOf: (thing: Record<string, unknown>) => object,
): Promise<void> {
  dropRunning(namespace)
  await rewriteCopies(namespace, (payload) => withChanges(payload, id, changesOf) as typeof payload)
}

async function rewriteCopies(namespace: string, rewrite: Rewrite): Promise<void> {
  await inTime(changeQueryCacheNamespace(namespace, rewrite))
  notifyLocalFirstInvalidation(namespace, rewrite)
}

/**
 * Gives back a change of one thing. The lists show it with the answer, before they are asked for again: all of the
 * answer, or what `changesOf` takes of it.
 */
export function changingOne<T>(
  write: Promise<T>,
  namespace: string,
  id: string,
  changesOf: (answer: T) => object = (answer) => answer as object,
): Promise<T> {
  const shown = write.then(async (answer) => {
    await changeInCopies(namespace, id, () => changesOf(answer))
    return answer
  })
  return changing(shown, namespace)
}

function withChanges(data: unknown, id: string, changesOf: (thing: Record<string, unknown>) => object): unknown {
  if (Array.isArray(data)) {
    const changed = data.map((each) => withChanges(each, id, changesOf))
    return changed.every((each, at) => each === data[at]) ? data : changed
  }
  if (!isPlain(data)) return data
  if ([data.id, data.token, data.webPageToken].includes(id)) return { ...data, ...changesOf(data) }
  const fields = Object.entries(data).map(([name, value]) => [name, withChanges(value, id, changesOf)] as const)
  return fields.every(([name, value]) => value === data[name]) ? data : Object.fromEntries(fields)
}
