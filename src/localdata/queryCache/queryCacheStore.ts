import { whenIdle } from '@/core/activity/whenIdle'
import { appLogger, type LogMetadata } from '@/core/log/appLogger'
import { allowAbortOnPageLeave } from '../abortOnPageLeave'
import { getDataOwner } from '../currentUser'
import { db, type QueryCacheEntry } from '../db'
import { withDatabaseTimeout } from '../withDatabaseTimeout'
import { stableQueryKey, type QueryKey } from './stableQueryKey'

/** Caches the results of server queries in memory and in the local database, separately for each user. */

const MAX_MEMORY_ENTRIES = 64
const MAX_PAYLOAD_SIZE = 2 * 1024 * 1024
const BUDGET = 50 * 1024 * 1024
const TRIM_TARGET = 35 * 1024 * 1024
const MAX_IDLE_WAIT_MS = 2_000
const WEEK_MS = 7 * 24 * 3600_000

interface MemoryEntry {
  payload: unknown
  savedAt: number
  schema: number
  userId: string
}

export interface CachedResult<T> {
  payload: T
  savedAt: number
  source: 'memory' | 'idb'
}

export interface CachedEntry {
  key: string
  payload: unknown
  savedAt: number
  userId: string
}

/** Ordered by last use, the oldest first. */
const memory = new Map<string, MemoryEntry>()
/** Counts removals. A row that was read before a removal must not be put into memory after it. */
let removals = 0

function remember(key: string, entry: MemoryEntry): void {
  memory.delete(key)
  memory.set(key, entry)
  if (memory.size > MAX_MEMORY_ENTRIES) memory.delete(memory.keys().next().value!)
}

/** Runs a cache operation. An error is only logged, and gives `fallback`: a broken cache must not break the app. */
async function attempt<T>(work: () => Promise<T>, fallback: T, failure: string, details?: LogMetadata): Promise<T> {
  try {
    return await work()
  } catch (error) {
    appLogger.warn(`[LocalFirst] ${failure}`, { ...details, error: String(error) })
    return fallback
  }
}

/** The result in the memory cache, available without waiting. */
export function peekQueryCache<T>(queryKey: QueryKey, schema = 1): CachedResult<T> | null {
  const key = stableQueryKey(queryKey)
  const entry = memory.get(key)
  if (!entry) return null
  if (entry.userId !== getDataOwner()) {
    memory.delete(key)
    return null
  }
  remember(key, entry)
  return entry.schema === schema ? { payload: entry.payload as T, savedAt: entry.savedAt, source: 'memory' } : null
}

/** The cached result from memory or the database. Null if there is none or the database is too slow. */
export const readQueryCache = async <T>(
  queryKey: QueryKey,
  options?: { schema?: number },
): Promise<CachedResult<T> | null> => (await withDatabaseTimeout(awaitQueryCache<T>(queryKey, options))) ?? null

/** Like `readQueryCache`, but without a time limit, for screens that ask the server at the same time. */
export async function awaitQueryCache<T>(queryKey: QueryKey, { schema = 1 } = {}): Promise<CachedResult<T> | null> {
  const known = peekQueryCache<T>(queryKey, schema)
  if (known) return known
  const key = stableQueryKey(queryKey)
  const userId = getDataOwner()
  const removalsBefore = removals
  const row = await attempt(() => readRow(key, schema, userId), null, '读取缓存失败（按未命中处理）')
  // The key may have been written while its row was being read. Then return the newer result.
  const written = peekQueryCache<T>(queryKey, schema)
  if (written || !row) return written
  const { payload, savedAt } = row
  if (removals === removalsBefore) remember(key, { payload, savedAt, schema, userId })
  return { payload: payload as T, savedAt, source: 'idb' }
}

async function readRow(key: string, schema: number, userId: string): Promise<QueryCacheEntry | null> {
  const row = await db.queryCache.get(key)
  if (!row) return null
  if (row.schema !== schema) {
    await db.queryCache.delete(key)
    return null
  }
  if (row.userId !== userId) return null
  // Saving the access time once a week is exact enough for the eviction. Reads should rarely write, because a page that
  // is left during a write can keep the table locked. Nothing waits for this write.
  if (Date.now() - row.lastAccessAt > WEEK_MS)
    db.queryCache.update(key, { lastAccessAt: Date.now() }).catch(() => undefined)
  return row
}

export interface WriteOptions {
  /** The version of the payload's structure. A cached result with another version is ignored. */
  schema?: number
  /** If false, the result is cached in memory only. */
  persistent?: boolean
  /** The payload was created from this device's own records. It is stale until the server has answered. */
  isFromDevice?: boolean
  /**
   * For payloads that grow over the years: they can be larger than `MAX_PAYLOAD_SIZE`, and are measured and stored when
   * the browser is idle.
   */
  isLarge?: boolean
  /** The server has the same data, so this write may be aborted when the page is left. */
  isCopy?: boolean
}

export async function writeQueryCache(
  queryKey: QueryKey,
  payload: unknown,
  { schema = 1, persistent = true, isFromDevice = false, isLarge = false, isCopy = false }: WriteOptions = {},
): Promise<void> {
  const key = stableQueryKey(queryKey)
  const now = Date.now()
  const savedAt = isFromDevice ? 0 : now
  const userId = getDataOwner()
  const entry = { payload, savedAt, schema, userId }
  remember(key, entry)
  if (!persistent) return
  if (isLarge) {
    await whenIdle(MAX_IDLE_WAIT_MS)
    // The entry was removed or replaced in the meantime, so it must not be stored.
    if (memory.get(key) !== entry) return
    // `changeQueryCacheNamespace` may have changed the payload in the meantime.
    payload = entry.payload
  }
  const size = jsonSize(payload)
  if (size > (isLarge ? TRIM_TARGET : MAX_PAYLOAD_SIZE)) {
    appLogger.debug('[LocalFirst] 响应体过大，跳过持久化', { key, size })
    return
  }
  const row = { key, userId, namespace: queryKey[0], payload, schema, savedAt, lastAccessAt: now, size }
  await attempt(
    async () => {
      await db.transaction('rw', db.queryCache, async () => {
        if (isCopy) allowAbortOnPageLeave()
        await db.queryCache.put(row)
      })
      await keepWithinBudget(size)
    },
    undefined,
    '写入缓存失败（忽略）',
  )
}

function jsonSize(payload: unknown): number {
  try {
    return JSON.stringify(payload)?.length ?? 0
  } catch {
    return MAX_PAYLOAD_SIZE
  }
}

/**
 * The total size of all rows is at most this. To measure the exact size, every row has to be read. So this is only done
 * at the first write after the app has started, and when later writes could have exceeded the budget.
 */
let maxTotalSize = Infinity

async function keepWithinBudget(written: number): Promise<void> {
  maxTotalSize += written
  if (maxTotalSize <= BUDGET) return
  maxTotalSize = 0 // writes during the measurement are added to this
  const rows: { key: string; size: number }[] = []
  try {
    await db.queryCache.orderBy('lastAccessAt').each(({ key, size }) => rows.push({ key, size: size || 0 }))
  } catch (error) {
    maxTotalSize = Infinity
    throw error
  }
  const before = rows.reduce((sum, { size }) => sum + size, 0)
  let after = before
  const evicted = new Set<string>()
  if (before > BUDGET) {
    for (const { key, size } of rows) {
      if (after <= TRIM_TARGET) break
      evicted.add(key)
      after -= size
    }
  }
  maxTotalSize += after
  if (!evicted.size) return
  forget((key) => evicted.has(key))
  await db.queryCache.bulkDelete([...evicted])
  appLogger.info('[LocalFirst] 缓存超预算，已按 LRU 淘汰', { before, after })
}

function forget(isGone: (key: string) => boolean): void {
  removals += 1
  for (const key of memory.keys()) if (isGone(key)) memory.delete(key)
}

/**
 * Applies `change` to all cached results of a namespace in one transaction, so that two simultaneous changes don't undo
 * each other. `change` returns the same object to leave a result as it is, or undefined to delete it. The age of the
 * results stays the same. An empty namespace means all results of the user.
 */
export async function changeQueryCacheNamespace(
  namespace: string,
  change: (payload: unknown, key: string) => unknown,
): Promise<void> {
  const userId = getDataOwner()
  const prefix = namespace && `${namespace}:`
  // This counts as a removal. Otherwise a row that is being read now would be put into memory without the change.
  removals += 1
  for (const [key, entry] of memory) {
    if (!key.startsWith(prefix) || entry.userId !== userId) continue
    entry.payload = change(entry.payload, key)
    if (entry.payload === undefined) memory.delete(key)
  }
  const rewrite = () =>
    db.queryCache
      .where('key')
      .startsWith(prefix)
      .and((row) => row.userId === userId)
      .modify((row, place) => {
        const payload = change(row.payload, row.key)
        if (payload === row.payload) return false
        // In Dexie's `modify`, this deletes the row.
        if (payload === undefined) delete (place as Partial<typeof place>).value
        else Object.assign(row, { payload, size: jsonSize(payload) })
        return true
      })
  await attempt(rewrite, 0, '改写缓存失败（忽略）', { namespace })
}

export const deleteQueryCacheEntry = (queryKey: QueryKey): Promise<void> =>
  deleteQueryCacheKey(stableQueryKey(queryKey))

export function deleteQueryCacheKey(key: string): Promise<void> {
  forget((other) => other === key)
  return attempt(() => db.queryCache.delete(key), undefined, '删除缓存失败（忽略）')
}

export async function invalidateQueryCacheNamespace(namespace: string): Promise<void> {
  const prefix = `${namespace}:`
  forget((key) => key.startsWith(prefix))
  await attempt(() => db.queryCache.where('key').startsWith(prefix).delete(), 0, '前缀失效失败（忽略）')
}

const describeEntry = ({ key, payload, savedAt, userId }: QueryCacheEntry): CachedEntry => ({
  key,
  payload,
  savedAt,
  userId,
})

export function listQueryCacheNamespace(namespace: string): Promise<CachedEntry[]> {
  const userId = getDataOwner()
  const list = async () => {
    const rows = db.queryCache.where('key').startsWith(`${namespace}:`)
    return (await rows.filter((row) => row.userId === userId).toArray()).map(describeEntry)
  }
  return attempt(list, [], '列举缓存失败（按空处理）', { namespace })
}

/** Counts the rows without reading them. */
export const countQueryCache = (prefix: string): Promise<number> =>
  attempt(() => db.queryCache.where('key').startsWith(prefix).count(), 0, '统计缓存失败（忽略）')

export const listQueryCache = (): Promise<CachedEntry[]> =>
  attempt(
    async () => (await db.queryCache.where({ userId: getDataOwner() }).toArray()).map(describeEntry),
    [],
    '列举全部缓存失败（按空处理）',
  )

export async function clearUserQueryCache(userId: string): Promise<void> {
  forget(() => true)
  await attempt(() => db.queryCache.where({ userId }).delete(), 0, '清理用户缓存失败（忽略）')
}

/** The totals of all users of this device. */
export async function queryCacheStats(): Promise<{ count: number; bytes: number }> {
  const stats = { count: 0, bytes: 0 }
  try {
    await db.queryCache.each(({ size }) => {
      stats.count += 1
      stats.bytes += size || 0
    })
    return stats
  } catch {
    return { count: 0, bytes: 0 }
  }
}
