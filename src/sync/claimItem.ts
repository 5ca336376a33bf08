import { db, type SyncQueueItem } from '@/localdata/db'
import { mayHaveArrived, statesSent } from '@/localdata/repositories/RecordQueue'

/**
 * A server may create every record with these values, whatever the request says. If the record on this device
 * has other values, they are sent as an update after the creation.
 */
const INITIAL_VALUES: Partial<Record<string, Record<string, unknown>>> = {
  goal: { isActive: true, completedDate: undefined },
  todo: { completed: false },
}

/**
 * Marks a queued change as being sent, and adds all other changes of the same record to it. Otherwise an older change
 * that has failed before could be sent last, and overwrite a newer one. Nothing is added to a creation that the server
 * may already have received, because the server would ignore the additions.
 */
export const claimItem = (id: number): Promise<SyncQueueItem | undefined> =>
  db.transaction('rw', db.syncQueue, async () => {
    const found = await db.syncQueue.get(id)
    if (!found || found.dead) return undefined
    const isOpen = found.action === 'update' || (found.action === 'create' && !mayHaveArrived(found))
    const item = isOpen ? await takeOtherChanges(found) : found
    if (isOpen && item.action === 'create') await queueLaterState(item)
    await db.syncQueue.put({ ...item, sendingAt: Date.now(), mayHaveArrived: true })
    return item
  })

async function takeOtherChanges(item: SyncQueueItem): Promise<SyncQueueItem> {
  const isOther = (other: SyncQueueItem) =>
    other.entityType === item.entityType && other.action === 'update' && other.id !== item.id
  const others = await db.syncQueue.where('entityId').equals(item.entityId).and(isOther).toArray()
  if (!others.length) return item
  await db.syncQueue.bulkDelete(others.map(({ id }) => id))
  const all = [...others, item].sort((one, other) => one.id - other.id)
  const isWhole = all.some(({ changed }) => !changed)
  const latest = all[all.length - 1]!
  return {
    ...item,
    payload: latest.payload,
    changed: isWhole ? undefined : [...new Set(all.flatMap(({ changed }) => changed!))],
    sentBefore: [...statesSent(all.slice(0, -1)), ...(latest.sentBefore ?? [])],
  }
}

async function queueLaterState({ entityType, entityId, payload, priority }: SyncQueueItem): Promise<void> {
  const row: Record<string, unknown> = payload
  const initial = INITIAL_VALUES[entityType] ?? {}
  const changed = Object.keys(initial).filter((name) => (row[name] ?? undefined) !== initial[name])
  if (!changed.length) return
  const timestamp = Date.now()
  await db.syncQueue.add({
    entityType,
    entityId,
    action: 'update',
    payload,
    changed,
    timestamp,
    retryCount: 0,
    priority,
  })
}
