/** What belongs to the signed-in user and has to go with the session. Each store registers in its own file. */
import type { StoreApi } from 'zustand/vanilla'
import { waitAtMost } from '@/core/link/waitAtMost'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { removeUserEntries } from './userStore'

/**
 * - `drafts`: unsent words and files, and what the phone was told to remind of. They go when the user signs out, and stay
 *   when a session runs out. The token is still there.
 * - `vault`: the private space's key and token.
 * - `theme`: the user's own theme and its pictures.
 * - `traces`: everything else that the next user must not see.
 */
type SessionEndSlot = 'drafts' | 'vault' | 'theme' | 'traces'

const slots: Record<SessionEndSlot, (() => void)[]> = { drafts: [], vault: [], theme: [], traces: [] }

/**
 * Runs `clear` whenever a session ends. A page whose code was not loaded in this run cannot take part, so what it
 * keeps on the device goes through `userStore` or `userStorage`.
 */
export function onSessionEnd(slot: SessionEndSlot, clear: () => void): void {
  slots[slot].push(clear)
}

/** The store begins anew for the next user. */
export const endsWithSession = <State>(
  store: Pick<StoreApi<State>, 'setState' | 'getInitialState'>,
  slot: SessionEndSlot = 'traces',
): void => onSessionEnd(slot, () => store.setState(store.getInitialState(), true))

/** One part that fails to clear must not keep the user signed in, nor the others from clearing. */
export function clearAtSessionEnd(slot: SessionEndSlot): void {
  for (const clear of slots[slot]) attempt(slot, clear)
  // Last: a store that was cleared has just written itself once more.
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

/** The code that clears may not arrive, and a frozen page may hold the database: nobody is kept out for that. */
const LONGEST_WAIT_MS = 5_000

/** The next sign-in waits for this, or it would lose its first records to the clearing of the last user's. */
export function holdSignInUntil(cleared: Promise<unknown>): void {
  clearing = Promise.allSettled([clearing, waitAtMost(LONGEST_WAIT_MS, cleared)])
}

export const lastSessionCleared = (): Promise<unknown> => clearing
