import { ignorePageLeaveErrors } from '@/core/activity/ignorePageLeaveErrors'
import { isNetworkClassError } from '@/core/http/classifyError'
import { createOnce } from '@/services/createOnce'

/** Returns a key for attachments. It stays the same when they are sent again. */
export const attachmentsKey = (attachments: readonly { id: string }[]): string => attachments.map(({ id }) => id).join()

/**
 * Creates a message on the server, and retries once if no response comes. If the same `key` is sent again later, the
 * request has the same `clientId`, so that the server doesn't create a second message.
 */
export const storeMessageOnce = <Stored>(make: (clientId: string) => Promise<Stored>, key: string): Promise<Stored> =>
  createOnce(
    key,
    (clientId) =>
      ignorePageLeaveErrors(() => make(clientId)).catch((failure: unknown) => {
        if (isNetworkClassError(failure)) return make(clientId)
        throw failure
      }),
    { isRetriedByKey: true },
  )
