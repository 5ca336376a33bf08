import { waitAtMost } from '@/core/link/waitAtMost'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { runExclusive } from '@/core/storage/runExclusive'
import { getDataOwner } from '@/localdata/currentUser'
import { db } from '@/localdata/db'
import { drainOutbox } from '@/localdata/outbox/drainOutbox'
import { createOfflineWriteSender } from '@/localdata/outbox/offlineWriteEntities'
import { mediaUploadQueue } from '@/services/uploads/MediaUploadQueue'
import { unsentCounters, unsentSenders, type UnsentCounter } from '@/sync/featureCleaners'
import { SyncEngine } from '@/sync/SyncEngine'

/** The longest time that signing out waits for a slow connection, or for a database locked by another tab. */
const SENDING_TIMEOUT_MS = 8_000
const COUNTING_TIMEOUT_MS = 3_000

/** Data of the user that exists only on this device. */
export interface Unsent {
  count: number
  /** False if a queue couldn't be counted, so there may be more. */
  isComplete: boolean
}

const QUEUES: [label: string, count: UnsentCounter][] = [
  // Counts each record once, however many changes are queued for it.
  [
    '记录',
    async (userId) => {
      const items = await db.syncQueue.filter(({ payload }) => payload.userId === userId).toArray()
      return new Set(items.map(({ entityId }) => entityId)).size
    },
  ],
  ['写队列', async (userId) => db.outbox.where({ userId }).count()],
  ['随记附件', async (userId) => db.mediaUploads.filter((task) => task.userId === userId).count()],
]

export async function countUnsent(): Promise<Unsent> {
  const userId = getDataOwner()
  const counts = await Promise.all(
    [...QUEUES, ...unsentCounters].map(async ([label, count]) => {
      try {
        const counted = await waitAtMost(COUNTING_TIMEOUT_MS, Promise.resolve(count(userId)))
        if (counted === undefined) throw new Error('No answer in time')
        return counted
      } catch (failure) {
        appLogger.error('[Auth] 退出前未能核对未同步内容', { label, error: failureText(failure) })
        return undefined
      }
    }),
  )
  const known = counts.filter((count) => count !== undefined)
  return { count: known.reduce((sum, count) => sum + count, 0), isComplete: known.length === counts.length }
}

/** Sends everything that can be sent now. Resolves to what is still unsent and would be lost by signing out. */
export async function sendUnsent(): Promise<Unsent> {
  const before = await countUnsent()
  if (!before.count) return before
  const sending = Promise.allSettled([
    // A sync that was already running may have missed the latest changes, so a second one follows.
    SyncEngine.sync().then(SyncEngine.sync),
    mediaUploadQueue.flush(),
    runExclusive('outbox', () => drainOutbox(createOfflineWriteSender())),
    ...unsentSenders.map((send) => send()),
  ])
  await waitAtMost(SENDING_TIMEOUT_MS, sending)
  return countUnsent()
}

/** The warning shown before signing out. */
export function describeUnsent({ count, isComplete }: Unsent): string {
  if (count) return `${isComplete ? '' : '至少'}还有\u00a0${count}\u00a0条内容没能保存到云端，退出后会丢失。`
  return isComplete ? '' : '暂时无法确认是否还有内容没保存到云端，如果有，退出后会丢失。'
}
