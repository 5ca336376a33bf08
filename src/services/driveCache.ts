import { ApiError } from '@/core/http/ApiError'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { createSaveQueue } from '@/localdata/createSaveQueue'
import { hasChangedSince } from '@/localdata/queryCache/changeTimes'
import { limitCachedRows, putRows, readCachedPage } from '@/localdata/queryCache/longList'
import {
  awaitQueryCache,
  changeQueryCacheNamespace,
  countQueryCache,
  deleteQueryCacheEntry,
  deleteQueryCacheKey,
  listQueryCacheNamespace,
  peekQueryCache,
  writeQueryCache,
  type CachedEntry,
  type CachedResult,
} from '@/localdata/queryCache/queryCacheStore'
import { retryIfCopyIsStale } from '@/localdata/queryCache/recordsChanged'
import { removeCachedCopies, removeFromCache, withoutItems } from '@/localdata/queryCache/removeFromCache'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'

/**
 * The offline cache of the drive: lists that were read before, and single items by id. Items that were moved into the
 * private space are kept out of it.
 */

const MAX_AGE_MS = 30 * 24 * 3600_000
const MAX_LISTS = 300
const MAX_ITEMS = 1200

type Params = Record<string, string | number | null | undefined>
/** For a list with pages, the cache has one entry with its first rows, whatever their `page` and `pageSize` were. */
type ListParams = Params & { page?: number; pageSize?: number }
/** The items are in the field with the name of the scope, such as `images`. */
type LongList = { total: number } & Partial<Record<string, unknown>>

interface StoredList {
  scope: string
  paramsKey: string
  data: unknown
}

/** Items that have become private. Until the end of the session the cache neither stores nor returns them. */
const purgedIds = new Set<string>()

const canonicalParams = (params: Params): string =>
  Object.entries(params)
    .filter(([, value]) => value !== null && value !== undefined && value !== '')
    .sort(([one], [other]) => one.localeCompare(other))
    .map(([name, value]) => `${name}=${value}`)
    .join('&')

const listKey = (scope: string, paramsKey: string): QueryKey => ['drive', 'list', { scope, params: paramsKey }]
const itemKey = (itemId: string): QueryKey => ['drive', 'item', { itemId }]

const isStale = (savedAt: number): boolean => Date.now() - savedAt > MAX_AGE_MS

/** Runs `work`, and treats a failure of the device's database as a cache miss. */
async function attempt<T>(work: () => Promise<T>, otherwise: T, failed: string, details: object): Promise<T> {
  try {
    return await work()
  } catch (failure) {
    appLogger.warn(`[DriveCache] ${failed}`, { ...details, error: failureText(failure) })
    return otherwise
  }
}

async function readFresh<T>(key: QueryKey): Promise<CachedResult<T> | undefined> {
  const stored = await awaitQueryCache<T>(key)
  if (!stored) return undefined
  if (!isStale(stored.savedAt)) return stored
  await deleteQueryCacheEntry(key)
  return undefined
}

/** The cached answer to this request, without items that have become private. */
export function readDriveListCopy<T>(scope: string, { page, pageSize, ...params }: ListParams) {
  const read = async () => {
    const stored = await readFresh<StoredList>(listKey(scope, canonicalParams(params)))
    if (!stored) return undefined
    const data = withoutItems(purgedIds, stored.payload.data)
    const answer = page && pageSize ? pageOf(scope, data as LongList, page, pageSize) : data
    return answer ? { data: answer as T, savedAt: stored.savedAt } : undefined
  }
  return attempt(read, undefined, '读取列表缓存失败（忽略）', { scope })
}

/** Reads a list from the server, or from the cache if the server can't be reached. */
export async function withDriveListCache<T>(
  scope: string,
  params: ListParams,
  fetchList: () => Promise<T>,
): Promise<T> {
  const reading = readDriveListCopy<T>(scope, params)
  if (!networkStatusMonitor.canRequest()) {
    const copy = await reading
    if (copy) return copy.data
    throw new ApiError('网络不可用，且该内容还没有缓存', 0, 'Offline')
  }
  try {
    const askedAt = Date.now()
    const data = await fetchList()
    // If the drive was changed during the request, the answer may still contain deleted items, so it isn't cached.
    void reading.then(() => {
      if (!hasChangedSince(askedAt, 'drive')) void storeList(scope, params, data)
    })
    return data
  } catch (failure) {
    const copy = shouldUseLocalFallback(failure) ? await withDatabaseTimeout(reading) : undefined
    if (!copy) throw failure
    appLogger.info('[DriveCache] 网络失败，回放本地缓存', { scope })
    retryIfCopyIsStale('drive', copy.savedAt, failure)
    return copy.data
  }
}

const rowsOf = (scope: string, list: LongList) => {
  const items = (list[scope] ?? []) as { id: string }[]
  return { items, hasMore: items.length < list.total }
}

function pageOf(scope: string, list: LongList, page: number, pageSize: number): LongList | undefined {
  const rows = readCachedPage(rowsOf(scope, list), page, pageSize)
  return rows && { ...list, [scope]: rows.items, page, totalPages: Math.ceil(list.total / pageSize) }
}

/** Puts a loaded page into the cached list. */
function withPage(scope: string, cached: LongList | undefined, loaded: LongList, page: number, pageSize: number) {
  const known = cached ? rowsOf(scope, cached) : { items: [], hasMore: true }
  const start = (page - 1) * pageSize
  const { items } = rowsOf(scope, loaded)
  const rows = putRows(known, start, { items, hasMore: start + items.length < loaded.total }, ({ id }) => id)
  return rows && { ...loaded, [scope]: limitCachedRows(rows).items }
}

const storeList = (scope: string, { page, pageSize, ...params }: ListParams, answer: unknown): Promise<void> =>
  attempt(
    async () => {
      const paramsKey = canonicalParams(params)
      const key = listKey(scope, paramsKey)
      const cached = peekQueryCache<StoredList>(key)?.payload.data as LongList | undefined
      const data = page && pageSize ? withPage(scope, cached, answer as LongList, page, pageSize) : answer
      if (!data) return
      const list: StoredList = { scope, paramsKey, data: withoutItems(purgedIds, data) }
      await writeQueryCache(key, list, { isCopy: true })
      await listsStored.save(undefined)
    },
    undefined,
    '写入列表缓存失败（忽略）',
    { scope },
  )

/** Several lists are often cached at the same time. With `createSaveQueue`, old entries are then deleted only once. */
const listsStored = createSaveQueue(() => prune('drive:list:', MAX_LISTS))
const itemsStored = createSaveQueue(() => prune('drive:item:', MAX_ITEMS))

async function prune(prefix: string, most: number): Promise<void> {
  if ((await countQueryCache(prefix)) <= most) return
  const entries = (await listQueryCacheNamespace('drive')).filter(({ key }) => key.startsWith(prefix))
  const oldest = entries.sort((one, other) => one.savedAt - other.savedAt).slice(0, Math.max(0, entries.length - most))
  await Promise.all(oldest.map(({ key }) => deleteQueryCacheKey(key)))
}

/** Caches the items of a list in the background, so that a single file can be found offline. */
export function cacheDriveItems(category: string, items: readonly { id?: string }[]): void {
  const known = items.filter(({ id }) => id && !purgedIds.has(id))
  if (!known.length) return
  const store = async () => {
    await Promise.all(known.map((item) => writeQueryCache(itemKey(item.id!), { category, item }, { isCopy: true })))
    await itemsStored.save(undefined)
  }
  void attempt(store, undefined, '写入文件条目缓存失败（忽略）', { category })
}

export async function getCachedDriveItem<T>(itemId: string): Promise<T | null> {
  if (purgedIds.has(itemId)) return null
  const read = async () => (await readFresh<{ item: T }>(itemKey(itemId)))?.payload.item ?? null
  return attempt(read, null, '读取文件条目缓存失败（忽略）', { itemId })
}

const storedLists = async (): Promise<(CachedEntry & { payload: StoredList })[]> =>
  (await listQueryCacheNamespace('drive')).filter(({ key }) => key.startsWith('drive:list:')) as (CachedEntry & {
    payload: StoredList
  })[]

/** The most recently cached list of a category, whatever its parameters were. */
export async function getLatestCachedDriveList<T>(scope: string): Promise<T | null> {
  const read = async () => {
    const lists = (await storedLists()).filter(({ payload, savedAt }) => payload.scope === scope && !isStale(savedAt))
    const newest = lists.sort((one, other) => other.savedAt - one.savedAt)[0]
    return newest ? (withoutItems(purgedIds, newest.payload.data) as T) : null
  }
  return attempt(read, null, '读取分类缓存失败（忽略）', { scope })
}

/**
 * Removes a file from everything that is cached, before the server moves it into the private space. Open lists still
 * show the file, because the move may fail.
 */
export async function purgeDriveItemCache(itemId: string): Promise<void> {
  if (!itemId) return
  purgedIds.add(itemId)
  const purge = async () => {
    await deleteQueryCacheEntry(itemKey(itemId))
    await removeCachedCopies('drive', [itemId])
  }
  await attempt(purge, undefined, '清理文件离线缓存失败（忽略）', { itemId })
}

export const releaseDriveItemPurge = (itemId: string): void => void purgedIds.delete(itemId)

/** Removes deleted files from the cache. If they are restored from the trash, they can be cached again. */
export async function forgetDriveItems(itemIds: readonly string[]): Promise<void> {
  const forget = async () => {
    await Promise.all(itemIds.map((id) => deleteQueryCacheEntry(itemKey(id))))
    await removeFromCache('drive', itemIds)
  }
  await attempt(forget, undefined, '清理文件离线缓存失败（忽略）', { itemIds })
}

/** Removes files from the cached lists of one folder, after they were moved to another one. */
export async function removeFromFolderCache(folderId: string | null, itemIds: readonly string[]): Promise<void> {
  const gone = new Set(itemIds)
  const place = `folderId=${folderId ?? 'root'}`
  await changeQueryCacheNamespace('drive', (payload) =>
    (payload as Partial<StoredList> | null)?.paramsKey?.split('&').includes(place)
      ? withoutItems(gone, payload)
      : payload,
  )
}

onSessionEnd('traces', () => purgedIds.clear())
