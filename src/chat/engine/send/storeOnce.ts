import { unlessPageIsLeft } from '@/core/activity/unlessPageIsLeft'
import { isNetworkClassError } from '@/core/http/classifyError'
import { generateUuid } from '@/core/storage/generateUuid'

/** What the server may have heard without our knowing. */
const unanswered = new Map<string, { clientId: string; at: number }>()

/** Later the same words are said anew. */
const SAME_FOR_MS = 600_000

/** Names attachments, however often they are sent. */
export const attachmentsKey = (attachments: readonly { id: string }[]): string => attachments.map(({ id }) => id).join()

/**
 * Has the server make a message. When no answer comes it is asked once more, and again when what has the same `key` is
 * sent later: the `clientId` stays, so that no message stands there twice.
 */
export async function storeOnce<Stored>(make: (clientId: string) => Promise<Stored>, key: string): Promise<Stored> {
  const before = unanswered.get(key)
  const clientId = before && Date.now() - before.at < SAME_FOR_MS ? before.clientId : generateUuid()
  try {
    const stored = await unlessPageIsLeft(() => make(clientId)).catch((failure: unknown) => {
      if (isNetworkClassError(failure)) return make(clientId)
      throw failure
    })
    unanswered.delete(key)
    return stored
  } catch (failure) {
    unanswered.set(key, { clientId, at: Date.now() })
    throw failure
  }
}
