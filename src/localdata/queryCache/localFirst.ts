import { failureBehind, isFromDevice, isIncomplete } from '@/core/http/localFallback'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { getDataOwner } from '../currentUser'
import { inTime } from '../inTime'
import { hasChangedSince } from './changeTimes'
import { dropRunning, notifyLocalFirstInvalidation, running, runningId, type RunningFetch } from './letCopiesAge'
import {
  awaitQueryCache,
  invalidateQueryCacheNamespace,
  peekQueryCache,
  readQueryCache,
  writeQueryCache,
  type CachedResult,
  type WriteOptions,
} from './queryCacheStore'
import { stableQueryKey, type QueryKey } from './stableQueryKey'

export interface LocalFirstPolicy {
  /** From this age on a result is refreshed when it is shown. */
  ttlMs?: number
  /**
   * For what another window, another device or the chat may change: asked for at each opening and each return of the
   * user, whatever its age. Meanwhile the last answer stands.
   */
  eachVisit?: boolean
  /** Without it the result lives in memory only. */
  persistent?: boolean
  /** Comes as one answer and grows with the years: kept for offline whatever it weighs. */
  isLarge?: boolean
  /** For lists that are seldom rightly empty. */
  revalidateWhenEmpty?: boolean
  /** The device's own records say as much as the server's answer: without a link a change is looked up there. */
  isWholeOffline?: boolean
}

export interface LocalFirstQuery<T> {
  key: QueryKey
  fetcher: () => Promise<T>
  /** The version of the result's shape. */
  schema?: number
  policy?: LocalFirstPolicy
  /** What the device knows by itself, for the first time without a link. */
  offlineFallback?: () => Promise<T | null | undefined> | T | null | undefined
  enabled?: boolean
}

export interface LocalFirstReadResult<T> {
  data: T | undefined
  source: 'none' | 'memory' | 'idb' | 'network'
  savedAt: number | null
  isStale: boolean
}

const DEFAULT_TTL_MS = 5 * 60_000
const DEDUPE_WINDOW_MS = 60_000

export const NOTHING_READ = { data: undefined, source: 'none', savedAt: null, isStale: true } as const

const writeOptions = ({ schema, policy }: LocalFirstQuery<unknown>): WriteOptions => ({
  schema,
  persistent: policy?.persistent,
  isLarge: policy?.isLarge,
})

/** While nothing can be asked, everything counts as stale. */
export const isStaleResult = ({ key, policy }: LocalFirstQuery<unknown>, savedAt: number): boolean =>
  !networkStatusMonitor.canRequest() ||
  Date.now() - savedAt >= (policy?.ttlMs ?? DEFAULT_TTL_MS) ||
  !!policy?.eachVisit ||
  hasChangedSince(key[0], savedAt)

const asRead = <T>(query: LocalFirstQuery<T>, { payload, savedAt, source }: CachedResult<T>) => ({
  data: payload,
  source,
  savedAt,
  isStale: isStaleResult(query, savedAt),
})

/** What memory alone can tell, without waiting. */
export function peekLocalFirst<T>(query: LocalFirstQuery<T>): LocalFirstReadResult<T> | undefined {
  const known = peekQueryCache<T>(query.key, query.schema)
  return known ? asRead(query, known) : undefined
}

export async function readLocalFirst<T>(query: LocalFirstQuery<T>): Promise<LocalFirstReadResult<T>> {
  const cached = await awaitQueryCache<T>(query.key, { schema: query.schema })
  return cached ? asRead(query, cached) : NOTHING_READ
}

export async function readOfflineFallback<T>(query: LocalFirstQuery<T>): Promise<LocalFirstReadResult<T>> {
  try {
    const data = await query.offlineFallback?.()
    if (data === null || data === undefined) return NOTHING_READ
    void writeQueryCache(query.key, data, { ...writeOptions(query), isFromDevice: true })
    return { data, source: 'idb', savedAt: 0, isStale: true }
  } catch (error) {
    const key = stableQueryKey(query.key)
    appLogger.debug('[LocalFirst] 离线本地兜底不可用（按无数据处理）', { key, error: String(error) })
    return NOTHING_READ
  }
}

export function shouldRevalidate<T>(
  { policy }: LocalFirstQuery<T>,
  { data, isStale }: Pick<LocalFirstReadResult<T>, 'data' | 'isStale'>,
  { force = false } = {},
): boolean {
  if (!networkStatusMonitor.canRequest()) return false
  const isEmptyList = Array.isArray(data) && data.length === 0
  return force || data === undefined || isStale || Boolean(policy?.revalidateWhenEmpty && isEmptyList)
}

/**
 * Asks the server and keeps the answer. Those who ask the same within a minute share one request. What the device says
 * in its place is an answer only while there is none of the server, or where it says as much.
 */
export function fetchAndCache<T>(query: LocalFirstQuery<T>, { dedupe = true } = {}): Promise<T> {
  const id = runningId(stableQueryKey(query.key))
  const known = running.get(id)
  if (dedupe && known && Date.now() - known.startedAt < DEDUPE_WINDOW_MS) return known.result as Promise<T>

  const userId = getDataOwner()
  const ask = async () => {
    const data = await query.fetcher()
    if (getDataOwner() !== userId) throw Object.assign(new Error('用户已切换'), { name: 'AbortError' })
    const isOwn = isFromDevice(data)
    if (isOwn && !query.policy?.isWholeOffline && (await readQueryCache(query.key, { schema: query.schema }))?.savedAt)
      throw failureBehind(data)
    if (isIncomplete(data)) {
      const copy = await readQueryCache<T>(query.key, { schema: query.schema })
      // While the database is held for long, the server's news are worth more than what waits here.
      return copy && Date.now() - copy.savedAt < DEFAULT_TTL_MS ? copy.payload : data
    }
    if (running.get(id) === own)
      void writeQueryCache(query.key, data, { ...writeOptions(query), isFromDevice: isOwn, isCopy: true })
    // The records have changed meanwhile, and the screen may be gone before it asks again: its copy would stay older
    // than what it showed.
    else if (!running.has(id)) void fetchAndCache(query).catch(() => undefined)
    return data
  }
  const own: RunningFetch = { startedAt: Date.now(), result: Promise.resolve() }
  running.set(id, own)
  const result = ask().finally(() => {
    if (running.get(id) === own) running.delete(id)
  })
  own.result = result
  return result
}

/** After an edit on this device: every screen of the namespace shows the new payload. */
export async function writeLocalFirstAndNotify(key: QueryKey, payload: unknown, options?: WriteOptions): Promise<void> {
  // An answer on its way is older than the edit: it is neither joined any more nor kept.
  running.delete(runningId(stableQueryKey(key)))
  await inTime(writeQueryCache(key, payload, options))
  notifyLocalFirstInvalidation(key[0])
}

/**
 * Deletes all copies of whole namespaces, each named by itself or by one of its keys. Without a link nothing is left to
 * show, so this is only for what must leave the device at once; after a write there is `recordsChanged`.
 */
export async function invalidateLocalFirst(entries: readonly (QueryKey | string)[]): Promise<void> {
  const namespaces = new Set(entries.map((entry) => (typeof entry === 'string' ? entry : entry[0])))
  for (const namespace of namespaces) {
    dropRunning(namespace)
    await invalidateQueryCacheNamespace(namespace)
    notifyLocalFirstInvalidation(namespace)
  }
}
