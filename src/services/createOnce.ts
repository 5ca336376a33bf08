import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { endsWithSession } from '@/core/session/sessionEnd'
import { userStorage } from '@/core/session/userStore'
import { generateUuid } from '@/core/storage/generateUuid'

type Unanswered = Record<string, { clientId: string; at: number }>

/** Requests that have not succeeded yet, by key. They are stored on the device, because the app may be closed. */
const useUnanswered = create(
  persist((): Unanswered => ({}), {
    name: 'velmorine-unanswered',
    version: 0,
    storage: userStorage,
    // By default, requests that another tab has removed would stay here.
    merge: (stored, current) => (stored as Unanswered | undefined) ?? current,
  }),
)
endsWithSession(useUnanswered)

/** Reads the stored requests again each time, because other tabs change them too. */
function readUnanswered(): Unanswered {
  void useUnanswered.persist.rehydrate()
  return useUnanswered.getState()
}

/**
 * Ids that were sent since the page was loaded. If the same content is entered again meanwhile, it is another record, such
 * as the bus ticket for the way back.
 */
const sentHere = new Set<string>()

/** True if a request without a response is recent enough for a retry. Later, the same content is a new record. */
export const isWithinRetryTime = (at: number): boolean => Date.now() - at < 600_000

/** Notes that the request is running or has failed or, without a `key`, that it has succeeded. */
function note(clientId: string, key?: string): void {
  const others = Object.entries(readUnanswered()).filter(
    ([, each]) => each.clientId !== clientId && isWithinRetryTime(each.at),
  )
  useUnanswered.setState({ ...Object.fromEntries(others), ...(key && { [key]: { clientId, at: Date.now() } }) }, true)
}

interface CreateOptions {
  /** The `clientId` with which the caller has already sent this record. */
  ownId?: string
  /** Whether the next call with the same key is a retry after a failure, even without a reload. */
  isRetriedByKey?: boolean
}

/**
 * Calls `make`, which creates a record with the given `clientId`. If the page is closed before the response arrives, the
 * next call with the same `key` gets the same `clientId`, so that the server doesn't create a second record. `isRetry`
 * is true then.
 */
export async function createOnce<Made>(
  key: string,
  make: (clientId: string, isRetry: boolean) => Promise<Made>,
  { ownId, isRetriedByKey }: CreateOptions = {},
): Promise<Made> {
  const before = readUnanswered()[key]
  const isRetry = !!before && isWithinRetryTime(before.at) && !sentHere.has(before.clientId)
  const clientId = ownId ?? (isRetry ? before.clientId : generateUuid())
  sentHere.add(clientId)
  note(clientId, key)
  try {
    const made = await make(clientId, isRetry)
    note(clientId)
    return made
  } catch (failure) {
    // No response has arrived. If the user now enters the same content in a new form, it is the same record.
    if (isRetriedByKey || failure instanceof UnknownOutcome) sentHere.delete(clientId)
    throw failure
  }
}
