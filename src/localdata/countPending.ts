import Dexie from 'dexie'
import { appLogger } from '@/core/log/appLogger'
import { getCurrentUserId, getDataOwner } from './currentUser'
import { db, type OutboxItem, type SyncQueueItem } from './db'
import { useSyncStatusStore } from './syncStatusStore'

/** A session that ran out leaves its user's changes here; other users neither see nor send them. */
export const isOfCurrentUser = ({ payload }: SyncQueueItem): boolean =>
  payload.userId === undefined || payload.userId === getCurrentUserId()

/** Publishes how many records wait, and how many changes of any kind were given up. */
export async function updatePendingCount(): Promise<void> {
  const items = await db.syncQueue.filter(isOfCurrentUser).toArray()
  const isDead = (item: OutboxItem) => item.status === 'dead'
  const deadLetters = await db.outbox.where('userId').equals(getDataOwner()).and(isDead).count()
  const countRecords = (isWanted: (item: SyncQueueItem) => boolean) =>
    new Set(items.filter(isWanted).map(({ entityId }) => entityId)).size
  const { setPendingCount, setGivenUpCount } = useSyncStatusStore.getState()
  setPendingCount(countRecords(({ dead }) => !dead))
  setGivenUpCount(countRecords(({ dead }) => !!dead) + deadLetters)
}

export function countPending(): void {
  // Inside a transaction the count would come early; the code that began it counts at its end.
  if (Dexie.currentTransaction) return
  updatePendingCount().catch((failure: unknown) =>
    appLogger.warn('[Sync] 统计待同步数量失败（忽略）', { error: String(failure) }),
  )
}
