import Dexie from 'dexie'
import { appLogger } from '@/core/log/appLogger'
import { useSyncStatusStore } from '@/localdata/syncStatusStore'
import { db, type SyncQueueItem } from '../db'

export const isDeletion = (item: SyncQueueItem): boolean => item.action === 'delete'
export const isBeingSent = (item: SyncQueueItem): boolean => !!item.sendingAt && !item.dead

/** A write that was tried: its answer may have been lost after the server had taken it. */
export const mayHaveArrived = ({ sendingAt, lastError }: SyncQueueItem): boolean =>
  sendingAt !== undefined || lastError !== undefined

/** The record was sent once before it was queued, and nobody knows what became of it. */
export const noteUnconfirmed = (entityId: string): PromiseLike<number> =>
  db.syncQueue.where('entityId').equals(entityId).modify({ lastError: '首次提交未确认' })

/** What one kind of record has waiting for the server. */
export class RecordQueue {
  constructor(private readonly entityType: string) {}

  async add(entityId: string, action: SyncQueueItem['action'], payload: object, priority = 5): Promise<void> {
    const { entityType } = this
    await db.syncQueue.add({
      entityType,
      entityId,
      action,
      payload: { ...payload },
      timestamp: Date.now(),
      retryCount: 0,
      priority,
    })
    this.countPending()
  }

  /** An edit joins what is waiting. What is being sent stays as it is: a later push brings the edit. */
  async addEdit(entityId: string, row: object): Promise<void> {
    // The last one only: joined to an earlier write, the edit would be undone by the later one.
    const open = (await this.of(entityId)).pop()
    if (!open || isDeletion(open) || open.sendingAt) return this.add(entityId, 'update', row)
    const action = open.action === 'create' ? 'create' : 'update'
    await db.syncQueue.put({ ...open, action, payload: { ...row }, timestamp: Date.now() })
  }

  /** The items of one record, the oldest first. */
  of(entityId: string): Promise<SyncQueueItem[]> {
    const isOwn = (item: SyncQueueItem) => item.entityType === this.entityType
    return db.syncQueue.where('entityId').equals(entityId).and(isOwn).toArray()
  }

  async drop(entityId: string): Promise<void> {
    await db.syncQueue.bulkDelete((await this.of(entityId)).map((item) => item.id))
  }

  /** Records with something to send, or given up and not yet discarded. */
  async waitingIds(): Promise<Set<string>> {
    const items = await db.syncQueue.where('entityType').equals(this.entityType).toArray()
    return new Set(items.map((item) => item.entityId))
  }

  async deletedIds(): Promise<Set<string>> {
    const deletions = await db.syncQueue.where('entityType').equals(this.entityType).and(isDeletion).toArray()
    return new Set(deletions.map((item) => item.entityId))
  }

  /** Publishes how much waits, of all kinds. */
  updatePendingCount = async (): Promise<void> =>
    useSyncStatusStore.getState().setPendingCount(await db.syncQueue.count())

  countPending(): void {
    // Inside a transaction the count would come early; whoever began it counts at its end.
    if (Dexie.currentTransaction) return
    this.updatePendingCount().catch((failure: unknown) =>
      appLogger.warn('[Sync] 统计待同步数量失败（忽略）', { error: String(failure) }),
    )
  }
}
