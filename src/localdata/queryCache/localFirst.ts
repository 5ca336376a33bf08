import { fallbackCause, isFromDevice, isIncomplete } from '@/core/http/localFallback'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { getDataOwner } from '../currentUser'
import { withDatabaseTimeout } from '../withDatabaseTimeout'
import { hasChangedSince } from './changeTimes'
import { dropRunning, notifyLocalFirstInvalidation, running, runningId, type RunningFetch } from './markCacheStale'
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
  /**
   * For data that hardly ever change, such as a list of voices: a cached result is requested again only if it is this
   * old when its screen opens. With 0, it is requested at each opening. All other results are also requested again when
   * the user returns to their screen, and after each change of the user's records.
   */
  ttlMs?: number
  /** If false, the result is cached in memory only. */
  persistent?: boolean
  /** For data that arrive in one response and grow over the years: even a large result is cached for offline use. */
  isLarge?: boolean
  /**
   * The device's own records are as complete as the server's response. If they change while the device is offline, the
   * result is created from them again.
   */
  isWholeOffline?: boolean
  /** The result is loaded page by page, so it isn't loaded again when the user changes other records. */
  takesManyRequests?: boolean
}

export interface LocalFirstQuery<T> {
  key: QueryKey
  fetcher: () => Promise<T>
  /** The version of the result's structure. */
  schema?: number
  policy?: LocalFirstPolicy
  /** Creates a result from data on this device, for when the device is offline and nothing is cached. */
  offlineFallback?: () => Promise<T | null | undefined> | T | null | undefined
  enabled?: boolean
}

export interface LocalFirstReadResult<T> {
  data: T | undefined
  source: 'none' | 'memory' | 'idb' | 'network'
  savedAt: number | null
  isStale: boolean
}

/** A cached result that is younger than this is better than an incomplete response. */
const RECENT_MS = 5 * 60_000
const DEDUPE_WINDOW_MS = 60_000

export const NOTHING_READ = { data: undefined, source: 'none', savedAt: null, isStale: true } as const

const writeOptions = ({ schema, policy }: LocalFirstQuery<unknown>): WriteOptions => ({
  schema,
  persistent: policy?.persistent,
  isLarge: policy?.isLarge,
})

/** Offline, every result counts as stale, because the app can't check whether it has changed on the server. */
export const isStaleResult = ({ key, policy }: LocalFirstQuery<unknown>, savedAt: number): boolean =>
  !networkStatusMonitor.canRequest() || Date.now() - savedAt >= (policy?.ttlMs ?? 0) || hasChangedSince(savedAt, key[0])

const asRead = <T>(query: LocalFirstQuery<T>, { payload, savedAt, source }: CachedResult<T>) => ({
  data: payload,
  source,
  savedAt,
  isStale: isStaleResult(query, savedAt),
})

/** The result in the memory cache, available without waiting. */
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

export const shouldRevalidate = ({ data, isStale }: Pick<LocalFirstReadResult<unknown>, 'data' | 'isStale'>): boolean =>
  networkStatusMonitor.canRequest() && (data === undefined || isStale)

/**
 * Sends a query and caches the response. Callers with the same query share one request for up to a minute.
 *
 * The fetcher may return this device's own data instead of a response. They are used only if no response is cached, or
 * if they are as complete as a response (`isWholeOffline`).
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
      throw fallbackCause(data)
    if (isIncomplete(data)) {
      const copy = await readQueryCache<T>(query.key, { schema: query.schema })
      // The database was too slow, so the response lacks this device's unsent changes. The cached copy contains them,
      // and is used if it is recent.
      return copy && Date.now() - copy.savedAt < RECENT_MS ? copy.payload : data
    }
    if (running.get(id) === own)
      void writeQueryCache(query.key, data, { ...writeOptions(query), isFromDevice: isOwn, isCopy: true })
    // The records have changed since the request was sent, so its response isn't cached. The request is repeated, or
    // the user might see older data at the next visit than now.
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

/** Stores a result that was edited on this device, and shows it on every screen of the namespace. */
export async function writeLocalFirstAndNotify(key: QueryKey, payload: unknown, options?: WriteOptions): Promise<void> {
  // A running request is older than the edit, so its response is no longer shared or cached.
  running.delete(runningId(stableQueryKey(key)))
  await withDatabaseTimeout(writeQueryCache(key, payload, options))
  notifyLocalFirstInvalidation(key[0])
}

/**
 * Deletes all cached results of the given namespaces. An entry is a namespace or any query key in it. Offline the
 * screens then have nothing to show, so use this only for data that must leave the device at once. After writes use
 * `recordsChanged`.
 */
export async function invalidateLocalFirst(entries: readonly (QueryKey | string)[]): Promise<void> {
  const namespaces = new Set(entries.map((entry) => (typeof entry === 'string' ? entry : entry[0])))
  for (const namespace of namespaces) {
    dropRunning(namespace)
    await invalidateQueryCacheNamespace(namespace)
    notifyLocalFirstInvalidation(namespace)
  }
}
