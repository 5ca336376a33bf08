import { isNotFound } from '@/core/http/ApiError'
import { withDatabaseTimeout } from '../withDatabaseTimeout'
import { dropRunning, notifyLocalFirstInvalidation, type Rewrite } from './markCacheStale'
import { changeQueryCacheNamespace } from './queryCacheStore'
import { refreshAfter } from './recordsChanged'

/** The fields that can identify an item of a list. */
const ID_FIELDS = ['id', 'fileId', 'token', 'webPageToken']

const isPlain = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Removes the items with these ids from a list, or from the lists inside an object. Returns the same object if it has
 * none of them.
 */
export function withoutItems<T>(gone: ReadonlySet<string>, data: T): T {
  return gone.size ? (removeItems(gone, data) as T) : data
}

function removeItems(gone: ReadonlySet<string>, data: unknown): unknown {
  if (Array.isArray(data)) {
    const left = data.filter((each) => !isPlain(each) || !ID_FIELDS.some((name) => gone.has(each[name] as string)))
    const changed = left.map((each) => removeItems(gone, each))
    return left.length === data.length && changed.every((each, at) => each === data[at]) ? data : changed
  }
  if (!isPlain(data)) return data
  const fields = Object.entries(data)
  const left = fields.map(([name, value]) => [name, removeItems(gone, value)] as const)
  if (left.every(([, value], at) => value === fields[at]![1])) return data
  const countOf = (value: unknown) => (Array.isArray(value) ? value.length : 0)
  const missing = left.reduce((sum, [, value], at) => sum + countOf(fields[at]![1]) - countOf(value), 0)
  const total = typeof data.total === 'number' && { total: Math.max(0, data.total - missing) }
  return { ...Object.fromEntries(left), ...total }
}

/** Removes deleted items from all cached results of a namespace, so that its lists can still be opened offline. */
export async function removeFromCache(namespace: string, ids: readonly string[]): Promise<void> {
  const gone = new Set(ids)
  // The response to a running request still contains the deleted items, so it must not be cached.
  dropRunning(namespace)
  await rewriteCopies(namespace, (payload) => withoutItems(gone, payload))
}

/** Like `removeFromCache`, but open lists keep the items. Use it before a request that may fail. */
export async function removeCachedCopies(namespace: string, ids: readonly string[]): Promise<void> {
  const gone = new Set(ids)
  dropRunning(namespace)
  await withDatabaseTimeout(changeQueryCacheNamespace(namespace, (payload) => withoutItems(gone, payload)))
}

/**
 * Waits for a deletion, removes the item from the cached lists, and then refreshes the lists. On a slow connection the
 * item would otherwise stay visible until the lists are loaded again. The refresh comes last: if the screen of the
 * deleted item were still open, it would request the item again and could show an error.
 */
export function refreshAfterDelete<T>(write: Promise<T>, namespace: string, id: string): Promise<T> {
  const takeOut = () => removeFromCache(namespace, [id])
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
  return refreshAfter(removal, namespace)
}

/**
 * Applies a change of one item to all cached results of a namespace. Open lists show the change at once, also offline.
 */
export async function updateInCache(
  namespace: string,
  id: string,
  changesOf: (thing: Record<string, unknown>) => object,
): Promise<void> {
  dropRunning(namespace)
  await rewriteCopies(namespace, (payload) => withChanges(payload, id, changesOf) as typeof payload)
}

async function rewriteCopies(namespace: string, rewrite: Rewrite): Promise<void> {
  await withDatabaseTimeout(changeQueryCacheNamespace(namespace, rewrite))
  notifyLocalFirstInvalidation(namespace, rewrite)
}

/**
 * Waits for the change of one item, and then writes the response, or what `changesOf` returns for it, into the cached
 * lists. These show the change before they are loaded again.
 */
export function refreshAfterUpdate<T>(
  write: Promise<T>,
  namespace: string,
  id: string,
  changesOf: (answer: T) => object = (answer) => answer as object,
): Promise<T> {
  const shown = write.then(async (answer) => {
    await updateInCache(namespace, id, () => changesOf(answer))
    return answer
  })
  return refreshAfter(shown, namespace)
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
