import { appLogger } from '@/core/log/appLogger'
import { generateUuid } from '@/core/storage/generateUuid'
import { allowAbortOnPageLeave } from '../abortOnPageLeave'
import { getDataOwner } from '../currentUser'
import { db, type OutboxItem } from '../db'

export interface OfflineWriteRequest {
  userId?: string
  entity: string
  action: string
  payload: unknown
  /** Writes of one user with the same key are combined into one. */
  idempotencyKey: string
  localId?: string
  /** Adds the new fields to the queued payload instead of replacing it. */
  mergePayload?: 'shallow'
}

export const currentOutboxUserId = getDataOwner

export const compareOutboxItems = (one: OutboxItem, other: OutboxItem): number =>
  one.createdAt - other.createdAt || (one.id < other.id ? -1 : 1)

export const errorMessage = (failure: unknown): string => (failure as Error | undefined)?.message || String(failure)

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Stores a write until the server has accepted it. */
export function enqueueOfflineWrite(request: OfflineWriteRequest): Promise<OutboxItem> {
  const { entity, action, payload, idempotencyKey, localId, mergePayload } = request
  const userId = request.userId ?? currentOutboxUserId()
  return db.transaction('rw', db.outbox, async () => {
    const now = Date.now()
    const isSame = (item: OutboxItem) => item.idempotencyKey === idempotencyKey
    const known = await db.outbox.where('userId').equals(userId).and(isSame).first()
    if (!known) {
      // Writes are sent in the order of `createdAt`, so it has to be unique even within one millisecond.
      const latest = await db.outbox.orderBy('createdAt').last()
      const createdAt = Math.max(now, (latest?.createdAt ?? 0) + 1)
      const stamps = { retryCount: 0, nextAt: now, createdAt, updatedAt: now }
      const added = { userId, entity, action, idempotencyKey, payload, status: 'pending' as const, ...stamps }
      const item: OutboxItem = { id: generateUuid(), ...added, ...(localId !== undefined && { localId }) }
      await db.outbox.add(item)
      return item
    }
    const before = known.payload
    const isMerged = mergePayload === 'shallow' && isRecord(before) && isRecord(payload)
    const changed: OutboxItem = {
      ...known,
      payload: isMerged ? { ...before, ...payload } : payload,
      localId: localId ?? known.localId,
      updatedAt: now,
      // A request that is being sent can't be changed: the new payload is sent after it.
      ...(known.status === 'sending' ? { resendAfterSend: true } : resetForRetry(now)),
    }
    await db.outbox.put(changed)
    return changed
  })
}

const resetForRetry = (now: number): Partial<OutboxItem> => ({
  status: 'pending',
  retryCount: 0,
  nextAt: now,
  updatedAt: now,
  lastError: undefined,
  resendAfterSend: undefined,
})

const ofUser = (userId: string, status: OutboxItem['status']) =>
  db.outbox
    .where('userId')
    .equals(userId)
    .and((item) => item.status === status)

export const listPendingOutbox = async (userId = currentOutboxUserId()): Promise<OutboxItem[]> =>
  (await ofUser(userId, 'pending').toArray()).sort(compareOutboxItems)

/** The contents of the current user's queued writes of one kind, for example to add them to a list of the server. */
export async function readWaiting<Payload>(entity: string): Promise<Payload[]> {
  const isWaiting = (item: OutboxItem) => item.entity === entity && item.status !== 'dead'
  const items = await db.outbox.where('userId').equals(currentOutboxUserId()).and(isWaiting).toArray()
  return items.sort(compareOutboxItems).map(({ payload }) => payload as Payload)
}

export const countPendingOutbox = (userId = currentOutboxUserId()): Promise<number> => ofUser(userId, 'pending').count()

export const listDeadLetters = async (userId = currentOutboxUserId()): Promise<OutboxItem[]> =>
  (await ofUser(userId, 'dead').toArray()).sort(compareOutboxItems)

/** Runs a maintenance task that must not make its caller fail. Returns the number of items that it changed. */
async function runMaintenance(task: () => PromiseLike<number>, warning: string, userId: string): Promise<number> {
  try {
    return await task()
  } catch (failure) {
    appLogger.warn(warning, { userId, error: errorMessage(failure) })
    return 0
  }
}

export async function discardDeadLetters(userId = currentOutboxUserId()): Promise<number> {
  const count = await runMaintenance(() => ofUser(userId, 'dead').delete(), '[Outbox] 丢弃死信失败（忽略）', userId)
  if (count) appLogger.info('[Outbox] 已丢弃死信', { count, userId })
  return count
}

export async function requeueDeadLetters(userId = currentOutboxUserId()): Promise<number> {
  const requeue = () => ofUser(userId, 'dead').modify((item) => void Object.assign(item, resetForRetry(Date.now())))
  const count = await runMaintenance(requeue, '[Outbox] 死信重新入队失败（忽略）', userId)
  if (count) appLogger.info('[Outbox] 死信已重新加入同步队列', { count, userId })
  return count
}

/** Ends the retry delay of all pending writes. */
export async function skipRetryDelays(userId = currentOutboxUserId()): Promise<void> {
  await ofUser(userId, 'pending').modify({ nextAt: Date.now() })
}

/**
 * Turns interrupted writes into dead letters, which are no longer retried. The server may have accepted them, so the
 * user has to check.
 */
export async function recoverInterruptedOutboxItems(userId = currentOutboxUserId()): Promise<number> {
  const recover = () =>
    db.transaction('rw', db.outbox, () => {
      // This transaction may be aborted when the page is left, because the next drain repeats it.
      allowAbortOnPageLeave()
      return ofUser(userId, 'sending').modify({
        status: 'dead',
        nextAt: Date.now(),
        updatedAt: Date.now(),
        lastError: '上次同步中断（可能已写入），请到存储页确认后重试',
        resendAfterSend: false,
      })
    })
  const count = await runMaintenance(recover, '[Outbox] 恢复发送中断项失败（忽略）', userId)
  if (count) appLogger.warn('[Outbox] 恢复发送中断项（已转死信，等待用户确认）', { count, userId })
  return count
}

export async function clearOutboxForUser(userId = currentOutboxUserId()): Promise<void> {
  await runMaintenance(() => db.outbox.where('userId').equals(userId).delete(), '[Outbox] 清空队列失败（忽略）', userId)
}
