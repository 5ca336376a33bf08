import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { waitAtMost } from '../link/waitAtMost'
import { keyValueStore } from '../storage/keyValueStore'
import { messageOf } from '../text/messageOf'
import { ApiError, isRefusal } from './ApiError'
import { UnknownOutcome } from './UnknownOutcome'

/**
 * The timeout of the second request, which is sent if the first one gets no response. It is short, because the user may
 * have already waited a minute.
 */
const SECOND_REQUEST_TIMEOUT_MS = 15_000

/** The time in which a retry is allowed. Later, it could overwrite a newer change from another device. */
const RETRY_WINDOW_MS = 10_000

/**
 * Returns a function that says whether a retry is still allowed. It compares clock times, because timers stop while a
 * phone sleeps.
 */
export function startRetryWindow(): () => boolean {
  const startedAt = Date.now()
  return () => Date.now() - startedAt < RETRY_WINDOW_MS
}

/**
 * Whether the server itself has sent this error: a refusal, or an error with a code or a message for the user. Other
 * errors may come from a gateway, which doesn't know whether the server has carried out the request.
 */
export const isErrorFromServer = (failure: unknown): boolean =>
  failure instanceof ApiError &&
  failure.code !== 'OFFLINE' &&
  (isRefusal(failure) || (failure.status >= 500 && !!(failure.code || messageOf(failure, ''))))

async function withShortTimeout<T>(work: Promise<T>): Promise<T> {
  const done = await waitAtMost(
    SECOND_REQUEST_TIMEOUT_MS,
    work.then((answer) => ({ answer })),
  )
  if (!done) throw new UnknownOutcome()
  return done.answer
}

/** Sends a write. If it may have succeeded although no response arrived, `afterwards` finds out the result. */
async function sendAndCheck<Done, Found>(
  write: () => Promise<Done>,
  afterwards: (failure: unknown) => Promise<Found>,
): Promise<Done | Found> {
  // If the app is offline now, the write counts as not sent. If the connection is lost later, the server may have
  // received the write.
  const hadLink = networkStatusMonitor.canRequest()
  const userId = keyValueStore.read('userId')
  try {
    return await write()
  } catch (failure) {
    const wasStopped = failure instanceof ApiError && failure.code === 'ABORTED'
    // After a change of user, a retry would be sent with the new user's token.
    const isOtherUser = keyValueStore.read('userId') !== userId
    if (!hadLink || wasStopped || isOtherUser || isRefusal(failure)) throw failure
    return afterwards(failure)
  }
}

/**
 * Sends a write that must not be carried out twice. If no response arrives, `look` asks the server for the result of
 * the write. If `look` finds none, the write's error is thrown. If `look` fails, an `UnknownOutcome` is thrown, whose
 * message tells the user that the result is unknown.
 */
export const writeOnce = <Done, Found = Done>(
  write: () => Promise<Done>,
  look?: () => Promise<Found>,
  unknown?: string,
): Promise<Done | NonNullable<Found>> =>
  sendAndCheck(write, async (failure) => {
    const found = await withShortTimeout(look ? look() : Promise.reject(failure)).catch(() => {
      throw new UnknownOutcome(unknown, failure)
    })
    // After a timeout the server may still carry out the request later, so the result is unknown.
    const mayStillCome = failure instanceof ApiError && failure.status === 408
    if (!found) throw mayStillCome ? new UnknownOutcome(unknown, failure) : failure
    return found
  })

/**
 * Sends a write, and sends it again if no response arrives. Don't use it if the server refuses to do the same twice. For
 * example, the user would read that a name is already taken, although the first request has just saved it. Use
 * `writeOnce` with `look` for such writes.
 */
export const writeWithRetry = <Done>(write: () => Promise<Done>, mayRepeat = () => true): Promise<Done> =>
  sendAndCheck(write, async (failure) => {
    if (!mayRepeat()) throw new UnknownOutcome(undefined, failure)
    return withShortTimeout(write()).catch((second: unknown) => {
      throw isErrorFromServer(second) ? second : new UnknownOutcome(undefined, failure)
    })
  })
