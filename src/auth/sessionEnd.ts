/** What stands above the session and has to go with it. */
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

/**
 * - `drafts`: unsent chat messages; they go when the user signs out, and stay when a session runs out.
 * - `vault`: the private space's key and token.
 * - `theme`: the user's own theme and its pictures.
 */
type SessionEndSlot = 'drafts' | 'vault' | 'theme'

const slots: Partial<Record<SessionEndSlot, () => void>> = {}

/** Fill a slot when the app starts, not when its page first opens: an earlier run may have left something. */
export function onSessionEnd(slot: SessionEndSlot, clear: () => void): void {
  slots[slot] = clear
}

/** One part that fails to clear must not keep the user signed in. */
export function clearAtSessionEnd(slot: SessionEndSlot): void {
  try {
    slots[slot]?.()
  } catch (failure) {
    appLogger.error('[Auth] 会话结束时清理失败', { slot, error: failureText(failure) })
  }
}

let clearing: Promise<unknown> = Promise.resolve()

/** The next sign-in waits for this, or it would lose its first records to the clearing of the last user's. */
export function holdSignInUntil(cleared: Promise<unknown>): void {
  clearing = Promise.allSettled([clearing, cleared])
}

export const lastSessionCleared = (): Promise<unknown> => clearing
