import { db } from '../db'
import { currentOutboxUserId } from './outbox'

/**
 * Removes fields from a queued write. Call this after the server has received newer values of these fields, which the
 * queued write would overwrite. Returns false if that write is already being sent: the caller then has to send the newer
 * values again.
 */
export function dropQueuedFields(idempotencyKey: string, fields: readonly string[]): Promise<boolean> {
  return db.transaction('rw', db.outbox, async () => {
    const isSame = (item: { idempotencyKey: string }) => item.idempotencyKey === idempotencyKey
    const queued = await db.outbox.where('userId').equals(currentOutboxUserId()).and(isSame).first()
    if (!queued) return true
    if (queued.status === 'sending') return false
    const rest = Object.entries(queued.payload as object).filter(([field]) => !fields.includes(field))
    if (rest.length) await db.outbox.update(queued.id, { payload: Object.fromEntries(rest) })
    else await db.outbox.delete(queued.id)
    return true
  })
}
