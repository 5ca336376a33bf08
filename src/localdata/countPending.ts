import Dexie from 'dexie'
import { appLogger } from '@/core/log/appLogger'
import { getCurrentUserId, getDataOwner } from './currentUser'
import { db, type OutboxItem, type SyncQueueItem } from './db'
import { useSyncStatusStore } from './syncStatusStore'

/**
 * Whether a queued change belongs to the signed-in user. When a session expires, its changes stay on the device, and
 * other users must neither see nor send them.
 */
export const isOfCurrentUser = ({ payload }: SyncQueueItem): boolean =>
  payload.userId === undefined || payload.userId === getCurrentUserId()

/** Updates the sync status store: how many records have unsent changes, and how many changes are no longer retried. */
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
  // Inside a transaction it is too early to count. The code that started the transaction calls this again at its end.
  if (Dexie.currentTransaction) return
  updatePendingCount().catch((failure: unknown) =>
    appLogger.warn('[Sync] 统计待同步数量失败（忽略）', { error: String(failure) }),
  )
}
