import { isTokenExpired } from '@/core/http/classifyError'
import type { AuthSessionRecord } from './sessionRecord'

export type SessionStatus = 'booting' | 'first-run' | 'online-authed' | 'offline-authed' | 'expired-needs-login'

/** How long a session with an expired token still opens after the server has last confirmed it. */
const OFFLINE_GRACE_MS = 7 * 24 * 60 * 60 * 1000

/** The status of the stored session, before the server has confirmed it. */
export function classifySessionStatus(
  record: AuthSessionRecord | null,
  { everLoggedIn, now = Date.now() }: { everLoggedIn: boolean; now?: number },
): SessionStatus {
  if (!record) return everLoggedIn ? 'expired-needs-login' : 'first-run'
  const confirmedAt = record.lastValidatedAt ?? record.savedAt
  return !isTokenExpired(record.token) || now - confirmedAt <= OFFLINE_GRACE_MS
    ? 'offline-authed'
    : 'expired-needs-login'
}

/** Whether the stored session opens without being confirmed by the server. */
export const opensSession = (record: AuthSessionRecord): boolean =>
  classifySessionStatus(record, { everLoggedIn: true }) !== 'expired-needs-login'
