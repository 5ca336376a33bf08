import { appLogger } from '@/core/log/appLogger'
import type { FileCacheRecord } from '../db'
import { accessTime, listMediaCacheItems, type DeleteItem } from './mediaCacheItems'
import { MEDIA_CACHE_MAX_ENTRIES, MEDIA_CACHE_MAX_TOTAL_BYTES } from './mediaCacheRules'

/** Shares of the storage quota. When usage exceeds the high watermark, the cache shrinks to the low one. */
const QUOTA_HIGH_WATERMARK = 0.8
const QUOTA_LOW_WATERMARK = 0.7
/** The share of the cached files that is deleted when the browser refuses to store another. */
const QUOTA_EVICT_FRACTION = 0.2

const oldestFirst = (rows: FileCacheRecord[]): FileCacheRecord[] => rows.sort((a, b) => accessTime(a) - accessTime(b))

/** Deletes the least recently used items until the number of each type and the size of the cache are within limits. */
export async function pruneMediaCache(
  deleteItem: DeleteItem,
  { maxTotalBytes = MEDIA_CACHE_MAX_TOTAL_BYTES } = {},
): Promise<number> {
  const rows = oldestFirst(await listMediaCacheItems())
  const evicted = new Set<FileCacheRecord>()
  for (const [type, maxEntries] of Object.entries(MEDIA_CACHE_MAX_ENTRIES)) {
    const ofType = rows.filter((row) => row.type === type)
    ofType.slice(0, Math.max(0, ofType.length - maxEntries)).forEach((row) => evicted.add(row))
  }
  const kept = rows.filter((row) => !evicted.has(row))
  let total = kept.reduce((sum, { size }) => sum + size, 0)
  for (const row of kept) {
    if (total <= maxTotalBytes) break
    evicted.add(row)
    total -= row.size
  }
  for (const { id } of evicted) await deleteItem(id)
  return evicted.size
}

/** Frees space early: when the quota is used up, the browser may delete all data of the site. */
export async function pruneMediaCacheForQuota(deleteItem: DeleteItem): Promise<void> {
  const { usage = 0, quota = 0 } = await estimateStorage()
  if (!quota || usage / quota <= QUOTA_HIGH_WATERMARK) return
  const cached = (await listMediaCacheItems()).reduce((sum, { size }) => sum + size, 0)
  const others = Math.max(0, usage - cached)
  await pruneMediaCache(deleteItem, { maxTotalBytes: Math.max(0, quota * QUOTA_LOW_WATERMARK - others) })
}

async function estimateStorage(): Promise<StorageEstimate> {
  try {
    return await navigator.storage.estimate()
  } catch {
    return {}
  }
}

/**
 * Media types for which there was no space even after old files were deleted. They aren't cached until the user clears
 * the cache or restarts the app.
 */
const quotaBlockedTypes = new Set<string>()

export const isMediaCacheTypeTemporarilyBlocked = (type: string): boolean => quotaBlockedTypes.has(type)
export const clearMediaCacheQuotaBlocks = (): void => quotaBlockedTypes.clear()

/** Runs `write`. If the quota is exceeded, deletes old items and tries once more. Returns false if that fails too. */
export async function runMediaCacheWrite(
  type: string,
  write: () => Promise<unknown>,
  deleteItem: DeleteItem,
): Promise<boolean> {
  if (await tryWrite(write)) return true
  const rows = oldestFirst(await listMediaCacheItems())
  for (const { id } of rows.slice(0, Math.ceil(rows.length * QUOTA_EVICT_FRACTION))) await deleteItem(id)
  if (await tryWrite(write)) return true
  if (!quotaBlockedTypes.has(type)) appLogger.warn('[MediaCache] 存储配额不足，本次会话暂停该类型缓存', { type })
  quotaBlockedTypes.add(type)
  return false
}

async function tryWrite(write: () => Promise<unknown>): Promise<boolean> {
  try {
    await write()
    return true
  } catch (error) {
    if (isQuotaError(error)) return false
    throw error
  }
}

/** Dexie wraps the browser's quota error when it aborts a transaction, so `inner` is checked too. */
function isQuotaError(error: unknown): boolean {
  const { name, code, inner } = (error ?? {}) as { name?: string; code?: number; inner?: unknown }
  return name === 'QuotaExceededError' || code === 22 || (Boolean(inner) && inner !== error && isQuotaError(inner))
}
