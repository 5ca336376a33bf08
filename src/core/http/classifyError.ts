import { isAbortLikeError } from '../log/networkFailures'
import { ApiError } from './ApiError'
import { isTransportFailure } from './transportFailure'
import { UnknownOutcome } from './UnknownOutcome'

/** What has caused an error: the request itself, the connection, the server or the session. */
export type ErrorClass =
  | 'business'
  | 'transport'
  | 'malformed'
  | 'revoked'
  | 'transient-auth'
  | 'expired'
  | 'forbidden'
  | 'gateway'

const REVOKED_ERROR_CODES = ['REVOKED', 'TOKEN_REVOKED', 'REFRESH_REVOKED', 'USER_REVOKED', 'AUTH_USER_NOT_FOUND']

export function classifyError(failure: unknown, token?: string | null): ErrorClass {
  if (failure instanceof UnknownOutcome && failure.cause) return classifyError(failure.cause, token)
  if (isAbortLikeError(failure)) return 'business'
  if (isTransportFailure(failure)) return 'transport'
  if (failure instanceof SyntaxError) return 'malformed'
  if (!(failure instanceof ApiError)) return 'business'
  const code = failure.code?.toUpperCase()
  const { status, statusText } = failure
  if (code === 'ABORTED') return 'business'
  if (code === 'INVALID_RESPONSE' || statusText === 'InvalidResponse') return 'malformed'
  if (status === 0 || status === 408) return 'transport'
  if (status === 401) {
    if (code && REVOKED_ERROR_CODES.includes(code)) return 'revoked'
    return token && !isTokenExpired(token) ? 'transient-auth' : 'expired'
  }
  if (status === 403) return 'forbidden'
  return status === 429 || (status >= 500 && status < 600) ? 'gateway' : 'business'
}

/** Whether the account no longer exists. It may have been deleted on another device. */
export const isAccountGone = (failure: unknown): boolean =>
  failure instanceof ApiError && failure.status === 401 && failure.code === 'AUTH_USER_NOT_FOUND'

/** Whether no valid response has come from the server. A local copy may then be used instead. */
export const isNetworkClassError = (failure: unknown): boolean =>
  ['transport', 'gateway', 'malformed'].includes(classifyError(failure))

export const shouldUseLocalFallback = isNetworkClassError

/**
 * Whether a write that is stored on the device must stay there to be sent again: the server can't be reached, or the
 * user has to sign in again first.
 */
export const shouldSendLater = (failure: unknown): boolean =>
  isNetworkClassError(failure) || (failure instanceof ApiError && failure.status === 401)

/** Reads the expiry date in the token. Only the server can check whether the token is genuine. */
export function isTokenExpired(token: string): boolean {
  try {
    const base64 = token.split('.')[1]!.replace(/-/g, '+').replace(/_/g, '/')
    const { exp } = JSON.parse(atob(base64.padEnd(Math.ceil(base64.length / 4) * 4, '='))) as { exp?: unknown }
    return typeof exp !== 'number' || exp < Math.floor(Date.now() / 1000)
  } catch {
    return true
  }
}
