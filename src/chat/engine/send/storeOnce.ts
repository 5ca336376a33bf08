import { isNetworkClassError } from '@/core/http/classifyError'
import { generateUuid } from '@/core/storage/generateUuid'

/** What the server may have heard without our knowing, by the attachments that are back in a composer. */
const unanswered = new Map<string, string>()

/**
 * Has the server make a message. When no answer comes it is asked once more, and again when the same attachments are
 * sent later: the `clientId` stays, so that no message stands there twice.
 */
export async function storeOnce<Stored>(
  make: (clientId: string) => Promise<Stored>,
  attachments: readonly { id: string }[] = [],
): Promise<Stored> {
  const key = attachments.map(({ id }) => id).join()
  const clientId = unanswered.get(key) ?? generateUuid()
  try {
    const stored = await make(clientId).catch((failure: unknown) => {
      if (isNetworkClassError(failure)) return make(clientId)
      throw failure
    })
    unanswered.delete(key)
    return stored
  } catch (failure) {
    if (key) unanswered.set(key, clientId)
    throw failure
  }
}
