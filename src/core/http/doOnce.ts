import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { waitAtMost } from '../link/waitAtMost'
import { keyValueStore } from '../storage/keyValueStore'
import { messageOf } from '../text/messageOf'
import { ApiError, isRefusal } from './ApiError'
import { UnknownOutcome } from './UnknownOutcome'

/** The first request has had its minute: nobody waits for another one. */
const SECOND_MS = 15_000

/** After this long, another device may have written what a second try would overwrite. */
const FRESH_MS = 10_000

/** Says whether that was a moment ago: by the wall clock, which goes on while a phone sleeps. */
export function startFreshness(): () => boolean {
  const startedAt = Date.now()
  return () => Date.now() - startedAt < FRESH_MS
}

/** What the server itself has said, in a code or to the user; a gateway before it knows as little as we do. */
export const isWord = (failure: unknown): boolean =>
  failure instanceof ApiError &&
  failure.code !== 'OFFLINE' &&
  (isRefusal(failure) || (failure.status >= 500 && !!(failure.code || messageOf(failure, ''))))

async function soon<T>(work: Promise<T>): Promise<T> {
  const done = await waitAtMost(
    SECOND_MS,
    work.then((answer) => ({ answer })),
  )
  if (!done) throw new UnknownOutcome()
  return done.answer
}

/** Sends, and says by `afterwards` what came of it when the answer alone may be lost. */
async function sendThen<Done, Found>(
  write: () => Promise<Done>,
  afterwards: (failure: unknown) => Promise<Found>,
): Promise<Done | Found> {
  // Asked before: a link that breaks while the request is on its way may have carried it.
  const hadLink = networkStatusMonitor.canRequest()
  const userId = keyValueStore.read('userId')
  try {
    return await write()
  } catch (failure) {
    const wasStopped = failure instanceof ApiError && failure.code === 'ABORTED'
    // It would go out with the token of whoever has signed in since.
    const isOtherUser = keyValueStore.read('userId') !== userId
    if (!hadLink || wasStopped || isOtherUser || isRefusal(failure)) throw failure
    return afterwards(failure)
  }
}

/**
 * Does what must not be done twice. Without an answer the request may have taken effect all the same: `look` asks the
 * server, and gives what came of it, or something falsy where nothing did. Then, or after a refusal, the failure is
 * thrown; where looking fails too, or nobody could tell yet, an `UnknownOutcome`, whose message says so to the user.
 */
export const doOnce = <Done, Found = Done>(
  write: () => Promise<Done>,
  look?: () => Promise<Found>,
  unknown?: string,
): Promise<Done | NonNullable<Found>> =>
  sendThen(write, async (failure) => {
    const found = await soon(look ? look() : Promise.reject(failure)).catch(() => {
      throw new UnknownOutcome(unknown, failure)
    })
    // A server that has only been slow may still do it after the look.
    const mayStillCome = failure instanceof ApiError && failure.status === 408
    if (!found) throw mayStillCome ? new UnknownOutcome(unknown, failure) : failure
    return found
  })

/**
 * For a request that may be sent twice: the second answer tells what came of the first, also when it refuses. A server
 * that would refuse its own first success, as with a name that is taken, wants `doOnce` and a look.
 */
export const doAgain = <Done>(write: () => Promise<Done>, mayRepeat = () => true): Promise<Done> =>
  sendThen(write, async (failure) => {
    if (!mayRepeat()) throw new UnknownOutcome(undefined, failure)
    return soon(write()).catch((second: unknown) => {
      throw isWord(second) ? second : new UnknownOutcome(undefined, failure)
    })
  })
