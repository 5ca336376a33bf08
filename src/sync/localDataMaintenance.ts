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

/** Keeps house among the data of this device. */
export const LocalDataMaintenance = {
  /** What can be loaded again goes; what only this device has stays. */
  async clearLocalCaches(): Promise<void> {
    try {
      clearOfflineSnapshots()
      if ((await queryCacheStats()).count) await clearUserQueryCache(getDataOwner())
    } catch (failure) {
      appLogger.error('[LocalData] 清理缓存失败', { error: String(failure) })
    }
  },

  /**
   * Nothing of this user stays; what others wrote here and could not send does. A step that fails must not keep the
   * others from running. False when one did: then it is to be done again.
   */
  async clearAllLocalData(userId: string): Promise<boolean> {
    let isWhole = true
    const steps: [label: string, clean: Cleaner][] = [
      ['实体与媒体索引', clearUserData],
      ['媒体字节', () => fileStorageService.clearAllMediaFiles()],
      ['查询缓存', clearUserQueryCache],
      ['写队列', clearOutboxForUser],
      ['只读快照', clearOfflineSnapshots],
      // One list for all: by now it may be the next user's.
      ['隐私媒体 ban', () => getCurrentUserId() ?? clearAllMediaCacheBans()],
      ...featureCleaners,
    ]
    for (const [label, clean] of steps) {
      // The sign-in waits only so long for this: what the same user writes from then on stays.
      if (getCurrentUserId() === userId) return true
      try {
        await clean(userId)
      } catch (failure) {
        appLogger.error('[LocalData] 清理失败', { label, error: String(failure) })
        isWhole = false
      }
    }
    return isWhole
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
