import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { ignorePageLeaveErrors } from '@/core/activity/ignorePageLeaveErrors'
import { isNetworkClassError } from '@/core/http/classifyError'
import { endsWithSession } from '@/core/session/sessionEnd'
import { userStorage } from '@/core/session/userStore'
import { generateUuid } from '@/core/storage/generateUuid'

type Unanswered = Record<string, { clientId: string; at: number }>

/**
 * Requests that have not succeeded yet, by key. A retry uses the same `clientId`, so that the server doesn't store the
 * message twice. They are stored on the device, because the app may be closed before the retry.
 */
const useUnanswered = create(
  persist((): Unanswered => ({}), { name: 'velmorine-unanswered', version: 0, storage: userStorage }),
)
endsWithSession(useUnanswered)
/** Ids of running requests. If the same text is sent while one of them is running, it is another message. */
const underWay = new Set<string>()

/** True if a request without a response is recent enough for a retry. Later, the same text is a new message. */
export const isWithinRetryTime = (at: number): boolean => Date.now() - at < 600_000

function note(key: string, attempt?: Unanswered[string]): void {
  const { [key]: _, ...others } = useUnanswered.getState()
  const recent = Object.entries(others).filter(([, { at }]) => isWithinRetryTime(at))
  useUnanswered.setState({ ...Object.fromEntries(recent), ...(attempt && { [key]: attempt }) }, true)
}

/** Returns a key for attachments. It stays the same when they are sent again. */
export const attachmentsKey = (attachments: readonly { id: string }[]): string => attachments.map(({ id }) => id).join()

/**
 * Creates a message on the server, and retries once if no response comes. If the same `key` is sent again later, the
 * request has the same `clientId`, so that the server doesn't create a second message.
 */
export async function storeMessageOnce<Stored>(
  make: (clientId: string) => Promise<Stored>,
  key: string,
): Promise<Stored> {
  const before = useUnanswered.getState()[key]
  const isAgain = before && isWithinRetryTime(before.at) && !underWay.has(before.clientId)
  const clientId = isAgain ? before.clientId : generateUuid()
  underWay.add(clientId)
  note(key, { clientId, at: Date.now() })
  try {
    const stored = await ignorePageLeaveErrors(() => make(clientId)).catch((failure: unknown) => {
      if (isNetworkClassError(failure)) return make(clientId)
      throw failure
    })
    if (useUnanswered.getState()[key]?.clientId === clientId) note(key)
    return stored
  } finally {
    underWay.delete(clientId)
  }
}
