/*
 * Sends the due rows of `db.outbox` through the sender it is given and settles each one: deleted,
 * set back to pending with a new `nextAt`, or marked dead. `drainOutbox` groups the rows by kind
 * and passes on only their ids. `sendOutboxItem` then reads the row afresh and claims it before
 * sending, and hands errors to `handleFailure`. All steps add to one shared tally, which the
 * caller gets back even if the drain stops early.
 */
import { ApiError } from '@/core/http/ApiError'
import { isNetworkClassError } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { db, type OutboxItem } from '../db'
import { useOutboxConflictStore } from './conflicts'
import type { OutboxSender } from './offlineWriteEntities'
import { currentOutboxUserId, errorMessage, listPendingOutbox } from './outbox'

/**
 * `processed` also counts rows that could no longer be claimed, so it may exceed the sum of the
 * others. `retried` includes writes queued again because they changed during sending.
 */
export interface OutboxDrainResult {
  processed: number
  succeeded: Pick<OutboxItem, 'id' | 'entity' | 'action' | 'localId'>[]
  retried: number
  deferred: number
  dead: OutboxItem[]
}

/**
 * Indexed by the `retryCount` before the failure: the first failure waits 5 s, the fifth 30 min. A
 * sixth finds no delay and makes the write a dead letter, unless it is an outage.
 */
export const OUTBOX_RETRY_DELAYS_MS = [5_000, 30_000, 120_000, 600_000, 1_800_000]
const DEFER_MS = 30_000
const JITTER = 0.2
const MAX_PARALLEL_ENTITIES = 3

/** Sends all writes that are due. Writes of one kind (`entity`) are sent in order, and up to three kinds in parallel. */
export async function drainOutbox(sender: OutboxSender): Promise<OutboxDrainResult> {
  const tally: OutboxDrainResult = { processed: 0, succeeded: [], retried: 0, deferred: 0, dead: [] }
  if (!networkStatusMonitor.canRequest()) return tally
  try {
    const now = Date.now()
    const byEntity = new Map<string, OutboxItem[]>()
    for (const item of await listPendingOutbox())
      if (item.nextAt <= now) byEntity.set(item.entity, [...(byEntity.get(item.entity) ?? []), item])
    const waiting = [...byEntity.values()]
    const work = async () => {
      // `shift` runs without an await in between, so two workers can't take the same kind.
      for (let kind = waiting.shift(); kind; kind = waiting.shift())
        for (const item of kind) await sendOutboxItem(item.id, sender, tally)
    }
    await Promise.all(Array.from({ length: Math.min(MAX_PARALLEL_ENTITIES, waiting.length) }, work))
  } catch (failure) {
    appLogger.warn('[Outbox] drain 异常终止（已处理的项保持各自状态）', {
      error: errorMessage(failure),
      processed: tally.processed,
    })
  }
  return tally
}

/** Updates only the given fields, because the user may have changed the payload while it was being sent. */
const change = (id: string, changes: Partial<OutboxItem>): PromiseLike<number> =>
  db.outbox.update(id, { ...changes, updatedAt: Date.now() })

async function sendOutboxItem(id: string, sender: OutboxSender, tally: OutboxDrainResult): Promise<void> {
  tally.processed += 1
  const item = await db.transaction('rw', db.outbox, async () => {
    const current = await db.outbox.get(id)
    // Another user may have signed in since the drain started, and must not send this write.
    if (current?.status !== 'pending' || current.userId !== currentOutboxUserId()) return undefined
    // Clearing `resendAfterSend` here means that, if it is set after the send, the row was changed
    // meanwhile.
    await change(id, { status: 'sending', resendAfterSend: undefined })
    return current
  })
  if (!item) return
  try {
    await sender.send(item)
  } catch (failure) {
    await handleFailure(item, failure, tally)
    return
  }
  // The check and the deletion share a transaction, so no change can slip in between and be
  // deleted unsent.
  const isDone = await db.transaction('rw', db.outbox, async () => {
    const sent = await db.outbox.get(id)
    if (sent?.resendAfterSend) return false
    await db.outbox.delete(id)
    return true
  })
  const { entity, action, localId } = item
  // A create isn't resent automatically, because the server has already accepted it and a second
  // one might make a duplicate.
  if (isDone) tally.succeeded.push({ id, entity, action, localId })
  else if (action === 'create')
    await moveToDeadLetters(item, '创建请求发送期间又修改过；请在存储页确认是否重复后重试', item.retryCount, tally)
  else {
    appLogger.debug('[Outbox] 发送期间被再次更新，已重新入队补发最新值', { id, entity })
    await change(id, { status: 'pending', retryCount: 0, nextAt: Date.now(), resendAfterSend: undefined })
    tally.retried += 1
  }
}

async function moveToDeadLetters(
  item: OutboxItem,
  lastError: string,
  retryCount: number,
  tally: OutboxDrainResult,
): Promise<void> {
  await change(item.id, { status: 'dead', retryCount, lastError, nextAt: Date.now(), resendAfterSend: undefined })
  tally.dead.push({ ...item, status: 'dead', retryCount, lastError })
}

async function handleFailure(item: OutboxItem, failure: unknown, tally: OutboxDrainResult): Promise<void> {
  const status = failure instanceof ApiError ? failure.status : undefined
  const isConflict = status === 409 || status === 412
  const message = isConflict ? `与云端冲突：${errorMessage(failure)}` : errorMessage(failure)
  if (isConflict) useOutboxConflictStore.getState().notifyConflict()

  const defer = async (lastError: string) => {
    // `retryCount` stays as it is, so waiting for a sign-in or a connection uses up no attempts.
    await change(item.id, { status: 'pending', nextAt: Date.now() + DEFER_MS, lastError })
    tally.deferred += 1
  }
  if (status === 401 || status === 403) return defer(message)
  if (!networkStatusMonitor.canRequest() || isOffline(failure)) return defer('当前离线，联网后自动同步')

  // Network and server failures aren't caused by the write. So they never turn it into a dead letter, however often it
  // is retried.
  const isOutage = isNetworkClassError(failure)
  const longest = OUTBOX_RETRY_DELAYS_MS.length - 1
  // During an outage the count stops at 4, the last index, so a delay is always found.
  const retryCount = isOutage ? Math.min(item.retryCount + 1, longest) : item.retryCount + 1
  // 408 and 429 are worth retrying. Conflicts (409, 412) count as refused and become dead letters
  // at once.
  const isRefused = status !== undefined && status >= 400 && status < 500 && status !== 408 && status !== 429
  const delay = OUTBOX_RETRY_DELAYS_MS[isOutage ? Math.min(item.retryCount, longest) : item.retryCount]
  if (isRefused || delay === undefined) return moveToDeadLetters(item, message, retryCount, tally)
  // A factor from 0.8 to 1.2: a delay of 30 s becomes 24 to 36 s.
  const jitter = 1 + JITTER * (Math.random() * 2 - 1)
  await change(item.id, {
    status: 'pending',
    retryCount,
    lastError: message,
    nextAt: Math.round(Date.now() + delay * jitter),
  })
  tally.retried += 1
}

const isOffline = (failure: unknown): boolean =>
  failure instanceof ApiError &&
  failure.status === 0 &&
  (failure.code === 'OFFLINE' || failure.message.includes('网络不可用'))
