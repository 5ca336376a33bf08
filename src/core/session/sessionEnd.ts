/** Deletes the data of the signed-in user when the session ends. Each store registers its own clean-up. */
import type { StoreApi } from 'zustand/vanilla'
import { waitAtMost } from '@/core/link/waitAtMost'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { removeUserEntries } from './userStore'

/**
 * - `drafts`: what is deleted when the user signs out, but not when the session expires, such as unsent texts and the
 *   reminders on the phone. These clean-ups run first, so they can still send requests with the user's token.
 * - `vault`: the key and the token of the private space.
 * - `theme`: the user's own theme and its pictures.
 * - `traces`: everything else that the next user must not see.
 */
type SessionEndSlot = 'drafts' | 'vault' | 'theme' | 'traces'

const slots: Record<SessionEndSlot, (() => void)[]> = { drafts: [], vault: [], theme: [], traces: [] }

/**
 * Runs `clear` whenever a session ends. A page whose code wasn't loaded in this run can't register anything, so it has
 * to store its data with `userStore` or `userStorage`.
 */
export function onSessionEnd(slot: SessionEndSlot, clear: () => void): void {
  slots[slot].push(clear)
}

/** Resets the store to its initial state when the session ends. */
export const endsWithSession = <State>(
  store: Pick<StoreApi<State>, 'setState' | 'getInitialState'>,
  slot: SessionEndSlot = 'traces',
): void => onSessionEnd(slot, () => store.setState(store.getInitialState(), true))

/** Runs all clean-ups of a slot. If one fails, the others still run, and the user is still signed out. */
export function clearAtSessionEnd(slot: SessionEndSlot): void {
  for (const clear of slots[slot]) attempt(slot, clear)
  // The stored entries are deleted last, because a store saves itself again when it is reset.
  if (slot === 'traces') attempt(slot, removeUserEntries)
}

function attempt(slot: SessionEndSlot, clear: () => void): void {
  try {
    clear()
  } catch (failure) {
    appLogger.error('[Auth] 会话结束时清理失败', { slot, error: failureText(failure) })
  }
}

let clearing: Promise<unknown> = Promise.resolve()

/**
 * How long a sign-in waits for the clean-up at most. The code of the clean-up may fail to load, or a frozen page may
 * block the database.
 */
const MAX_WAIT_MS = 5_000

/**
 * Makes the next sign-in wait until the last user's data are deleted. Otherwise the deletion could also remove the
 * first records of the new user.
 */
export function delaySignInUntil(cleared: Promise<unknown>): void {
  clearing = Promise.allSettled([clearing, waitAtMost(MAX_WAIT_MS, cleared)])
}

export const waitForSessionCleanup = (): Promise<unknown> => clearing
