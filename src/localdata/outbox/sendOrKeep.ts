import { shouldSendLater } from '@/core/http/classifyError'
import { waitAtMost } from '@/core/link/waitAtMost'
import { appLogger } from '@/core/log/appLogger'
import { getCurrentUserId } from '../currentUser'
import { db, type OutboxItem } from '../db'
import { enqueueOfflineWrite, errorMessage } from './outbox'

/** The server must recognise the `clientId`, because the record may be sent twice. */
interface NewRecord {
  clientId: string
}

/** After this time without a response, the caller goes on. The record is stored on the device by then. */
const RESPONSE_TIMEOUT_MS = 5000

/**
 * Sends a new record and stores it in the outbox until the server has responded. So the record isn't lost if the app is
 * closed, the server can't be reached or the session has expired.
 *
 * Resolves to the server's response, or to undefined if the record will be sent later. Rejects if the record is lost.
 */
export async function sendOrKeep<Sent extends NewRecord, Answer>(
  entity: string,
  record: Sent,
  send: (record: Sent) => Promise<Answer>,
): Promise<Answer | undefined> {
  const storing = store(entity, record)
  // Doesn't wait until the record is stored: while a page is being closed, a request can still be sent, but the
  // database no longer answers.
  const sending = sendStored(storing, () => send(record))
  // Without a copy on the device, only the response says whether the record was saved, so there is no time limit.
  return (await storing) ? waitAtMost(RESPONSE_TIMEOUT_MS, sending) : sending
}

async function store(entity: string, record: NewRecord): Promise<OutboxItem | undefined> {
  // The user has just signed out, so nobody could send the record later.
  if (!getCurrentUserId()) return undefined
  try {
    const idempotencyKey = `${entity}:${record.clientId}`
    return await enqueueOfflineWrite({ entity, action: 'create', payload: record, idempotencyKey })
  } catch (failure) {
    appLogger.error('[Outbox] 新记录无法留在本机', { entity, error: errorMessage(failure) })
    return undefined
  }
}

/** When the server responds, however late, removes the copy on the device. */
async function sendStored<Answer>(
  storing: Promise<OutboxItem | undefined>,
  send: () => Promise<Answer>,
): Promise<Answer | undefined> {
  const removeCopy = async () => {
    const item = await storing
    // If this fails, the record is sent again, which does no harm.
    if (item) await db.outbox.delete(item.id).catch(() => undefined)
  }
  try {
    const answer = await send()
    await removeCopy()
    return answer
  } catch (failure) {
    if (shouldSendLater(failure) && (await storing)) return undefined
    await removeCopy()
    throw failure
  }
}
