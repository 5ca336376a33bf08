import { db } from '../db'
import { currentOutboxUserId } from './outbox'

/**
 * Call this after newer values of these fields were saved directly. The queued write with this key would later
 * overwrite them, so this removes the fields from it. Returns false if that write is already being sent. The caller
 * then has to save the new values again.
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
