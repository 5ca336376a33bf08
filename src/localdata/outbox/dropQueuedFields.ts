import { db } from '../db'
import { currentOutboxUserId } from './outbox'

/**
 * The server has just taken newer values of these fields: a write that still waits under the key must not undo them.
 * False if it is on its way already; then only sending the new values once more helps.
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
