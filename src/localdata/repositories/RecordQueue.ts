import { isLocalId } from '@/core/storage/localIds'
import { countPending } from '../countPending'
import { db, type QueuedRecord, type SyncFields, type SyncQueueItem } from '../db'
import type { WaitingFields } from './mergeServerRow'

export const isDeletion = (item: SyncQueueItem): boolean => item.action === 'delete'
const isCreation = (item: SyncQueueItem): boolean => item.action === 'create'

/** Whether the server may have applied the change although no response has arrived. */
export const mayHaveArrived = ({ sendingAt, mayHaveArrived: isUnclear }: SyncQueueItem): boolean =>
  sendingAt !== undefined || isUnclear === true

/** The states of a record that the server may have received with these updates, oldest first. */
export const statesSent = (updates: readonly SyncQueueItem[]): QueuedRecord[] =>
  updates.flatMap((item) => [...(item.sentBefore ?? []), ...(mayHaveArrived(item) ? [item.payload] : [])])

/** If a queue item gets these values, it is sent again as if it had never failed. */
export const RESET_RETRIES = { dead: undefined, retryCount: 0, failedAt: undefined } satisfies Partial<SyncQueueItem>

/**
 * Writes locally after a request whose result is unknown, and marks the queued change as possibly received by the
 * server. Both happen in one transaction.
 */
export async function writeUnconfirmed<T>(writeLocal: () => Promise<T>): Promise<T> {
  const copy = await db.transaction('rw', db.tables, async () => {
    const last = await db.syncQueue.toCollection().last()
    const written = await writeLocal()
    // Mark only the change that `writeLocal` has queued. It is always in a new item, because a request is only sent
    // directly if the record has no queued changes.
    await db.syncQueue
      .where('id')
      .above(last?.id ?? 0)
      .modify({ mayHaveArrived: true })
    return written
  })
  countPending()
  return copy
}

/** The queued changes of one kind of record. */
export class RecordQueue {
  constructor(private readonly entityType: string) {}

  async add(
    entityId: string,
    action: SyncQueueItem['action'],
    payload: QueuedRecord,
    { priority = 5, changed }: { priority?: number; changed?: string[] } = {},
  ): Promise<void> {
    const { entityType } = this
    await db.syncQueue.add({
      entityType,
      entityId,
      action,
      payload: { ...payload },
      ...(changed && { changed }),
      timestamp: Date.now(),
      retryCount: 0,
      priority,
    })
    countPending()
  }

  /**
   * Queues an edit, and retries failed changes of the same record. The edit is merged into the last queued change if
   * possible. It becomes a new item if that change is being sent, or is a creation that the server may have received.
   */
  async addEdit(row: SyncFields, changed: string[]): Promise<void> {
    await this.revive(row.id)
    const open = (await this.of(row.id)).pop()
    // The user has discarded the failed creation, but goes on editing: the record is created after all.
    if (!open && !row.serverId && isLocalId(row.id)) return this.add(row.id, 'create', row)
    if (!open || isDeletion(open) || open.sendingAt || (isCreation(open) && mayHaveArrived(open)))
      return this.add(row.id, 'update', row, { changed })
    await db.syncQueue.put({
      ...open,
      ...(mayHaveArrived(open) && { mayHaveArrived: undefined, sentBefore: statesSent([open]) }),
      payload: { ...row },
      // A creation has no list of changed fields, because it sends the whole row.
      ...(open.changed && { changed: [...new Set([...open.changed, ...changed])] }),
      timestamp: Date.now(),
    })
  }

  revive = (entityId: string): PromiseLike<number> =>
    db.syncQueue
      .where('entityId')
      .equals(entityId)
      .and((item) => item.entityType === this.entityType && !!item.dead)
      .modify(RESET_RETRIES)

  /** The queue items of one record, oldest first. */
  of(entityId: string): Promise<SyncQueueItem[]> {
    const isOwn = (item: SyncQueueItem) => item.entityType === this.entityType
    return db.syncQueue.where('entityId').equals(entityId).and(isOwn).toArray()
  }

  async drop(entityId: string, isWanted: (item: SyncQueueItem) => boolean = () => true): Promise<void> {
    await db.syncQueue.bulkDelete((await this.of(entityId)).filter(isWanted).map((item) => item.id))
  }

  dropCreation = (entityId: string): Promise<void> => this.drop(entityId, isCreation)

  async move(fromId: string, toId: string): Promise<void> {
    for (const { id } of await this.of(fromId)) await db.syncQueue.update(id, { entityId: toId })
  }

  /** The unsent fields of each record, including failed changes that are not discarded yet. */
  async waitingFields(): Promise<Map<string, WaitingFields>> {
    const waiting = new Map<string, WaitingFields>()
    for (const { entityId, changed } of await db.syncQueue.where('entityType').equals(this.entityType).toArray()) {
      const before = waiting.get(entityId)
      waiting.set(entityId, !changed || before === 'all' ? 'all' : new Set([...(before ?? []), ...changed]))
    }
    return waiting
  }

  hasCreations = async (): Promise<boolean> =>
    (await db.syncQueue.where('entityType').equals(this.entityType).and(isCreation).count()) > 0

  async deletedIds(): Promise<Set<string>> {
    const deletions = await db.syncQueue.where('entityType').equals(this.entityType).and(isDeletion).toArray()
    return new Set(deletions.map((item) => item.entityId))
  }
}
