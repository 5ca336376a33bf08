import { countOutboxVoices } from '@/chat/engine/voiceMessages/voiceOutbox'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { runExclusive } from '@/core/storage/runExclusive'
import { getDataOwner } from '@/localdata/currentUser'
import { db } from '@/localdata/db'
import { drainOutbox } from '@/localdata/outbox/drainOutbox'
import { createOfflineWriteSender } from '@/localdata/outbox/offlineWriteEntities'
import { mediaUploadQueue } from '@/services/uploads/MediaUploadQueue'
import { SyncEngine } from '@/sync/SyncEngine'

/** The sign-out waits no longer for a slow link. */
const LONGEST_MS = 8_000

/** What only this device has of the user: each record once, however often it was changed. */
async function countUnsent(): Promise<number> {
  const userId = getDataOwner()
  const isOwn = (row: { userId?: unknown }) => row.userId === userId
  const records = await db.syncQueue.filter(({ payload }) => isOwn(payload)).toArray()
  const others = await Promise.all([
    db.outbox.where({ userId }).count(),
    db.mediaUploads.filter(isOwn).count(),
    db.videoUploads.filter(isOwn).count(),
    countOutboxVoices(userId),
  ])
  return others.reduce((sum, count) => sum + count, new Set(records.map(({ entityId }) => entityId)).size)
}

/** Sends what waits, as far as it can be sent now. Answers how many entries would be lost with the device's copy. */
export async function sendUnsent(): Promise<number> {
  try {
    if (!(await countUnsent())) return 0
    const sending = Promise.allSettled([
      // A pass that was under way may have looked past the latest words.
      SyncEngine.sync().then(SyncEngine.sync),
      mediaUploadQueue.flush(),
      runExclusive('outbox', () => drainOutbox(createOfflineWriteSender())),
    ])
    await Promise.race([sending, new Promise((resolve) => setTimeout(resolve, LONGEST_MS))])
    return await countUnsent()
  } catch (failure) {
    // A device whose database does not open must not keep its user signed in.
    appLogger.error('[Auth] 退出前未能核对未同步内容', { error: failureText(failure) })
    return 0
  }
}
