import { appLogger } from '@/core/log/appLogger'
import { clearUserData } from '@/localdata/clearUserData'
import { getCurrentUserId, getDataOwner } from '@/localdata/currentUser'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { clearAllMediaCacheBans } from '@/localdata/files/mediaCacheBans'
import { clearOutboxForUser, countPendingOutbox, listDeadLetters } from '@/localdata/outbox/outbox'
import { clearUserQueryCache, queryCacheStats } from '@/localdata/queryCache/queryCacheStore'
import { clearOfflineSnapshots } from '@/localdata/snapshots/offlineSnapshots'
import { featureCleaners, type Cleaner } from './featureCleaners'

export interface LocalDataUsage {
  queryCache: { count: number; bytes: number }
  pendingWrites: number
  deadLetters: number
}

/** Deletes data from this device, and measures how much there is. */
export const LocalDataMaintenance = {
  /** Deletes only data that can be loaded from the server again. */
  async clearLocalCaches(): Promise<void> {
    try {
      clearOfflineSnapshots()
      if ((await queryCacheStats()).count) await clearUserQueryCache(getDataOwner())
    } catch (failure) {
      appLogger.error('[LocalData] 清理缓存失败', { error: String(failure) })
    }
  },

  /**
   * Deletes all data of this user. Unsent changes of other users stay. A failed step doesn't stop the others. Returns
   * false if a step has failed: the caller then has to try again later.
   */
  async clearAllLocalData(userId: string): Promise<boolean> {
    let hasSucceeded = true
    const steps: [label: string, clean: Cleaner][] = [
      ['实体与媒体索引', clearUserData],
      ['媒体字节', () => fileStorageService.clearAllMediaFiles()],
      ['查询缓存', clearUserQueryCache],
      ['写队列', clearOutboxForUser],
      ['只读快照', clearOfflineSnapshots],
      // All users of this device share the list of media that must not be cached, so it is only cleared while nobody is
      // signed in.
      ['隐私媒体 ban', () => getCurrentUserId() ?? clearAllMediaCacheBans()],
      ...featureCleaners,
    ]
    for (const [label, clean] of steps) {
      // A sign-in doesn't wait for the whole deletion if it is slow. If the same user is signed in again, their new
      // data must stay.
      if (getCurrentUserId() === userId) return true
      try {
        await clean(userId)
      } catch (failure) {
        appLogger.error('[LocalData] 清理失败', { label, error: String(failure) })
        hasSucceeded = false
      }
    }
    return hasSucceeded
  },

  async localDataUsageStats(): Promise<LocalDataUsage> {
    const [queryCache, pendingWrites, dead] = await Promise.all([
      queryCacheStats(),
      countPendingOutbox(),
      listDeadLetters(),
    ])
    return { queryCache, pendingWrites, deadLetters: dead.length }
  },
}
