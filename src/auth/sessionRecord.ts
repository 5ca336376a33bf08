/** The session as it is stored on this device, so that the app opens without asking the server. */
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { durableStore } from '@/core/storage/durableStore'
import type { AccountUser } from '@/services/AuthApi'

const SESSION_KEY = 'auth_session'
const TOKEN_KEY = 'token'
const OLD_USER_KEY = 'user_snapshot'
const EVER_LOGGED_IN_KEY = 'auth_ever_logged_in'
/** When the user signed out. */
const SIGNED_OUT_KEY = 'auth_signed_out'

const SCHEMA = 1

const SNAPSHOT_FIELDS = [
  'id',
  'username',
  'avatar',
  'joinedDate',
  'phone',
  'phoneVerified',
  'wechatNickname',
  'wechatAvatar',
  'settings',
] as const

export type SessionUserSnapshot = Pick<AccountUser, (typeof SNAPSHOT_FIELDS)[number]>

export interface AuthSessionRecord {
  schema: typeof SCHEMA
  token: string
  user: SessionUserSnapshot
  savedAt: number
  lastValidatedAt: number
  /** False if the server's response had no phone field. The account may have a phone all the same. */
  phoneKnown: boolean
}

export const hasPhoneField = (user: SessionUserSnapshot): boolean => 'phone' in user

export function readAuthSession(): AuthSessionRecord | null {
  try {
    const text = localStorage.getItem(SESSION_KEY)
    const record = parseRecord(text) ?? adoptOldSession()
    if (!record && text) localStorage.removeItem(SESSION_KEY)
    return record
  } catch {
    return null
  }
}

export function saveAuthSession(token: string, user: SessionUserSnapshot): AuthSessionRecord | null {
  const record = buildRecord(token, user)
  return writeRecord(record) ? record : null
}

export function updateSessionUser(user: SessionUserSnapshot): AuthSessionRecord | null {
  const current = readAuthSession()
  return current && saveAuthSession(current.token, user)
}

export function updateSessionToken(token: string): boolean {
  const current = readAuthSession()
  return current !== null && writeRecord({ ...current, token, savedAt: Date.now() })
}

export function clearAuthSession(): void {
  try {
    for (const key of [SESSION_KEY, TOKEN_KEY, OLD_USER_KEY]) durableStore.remove(key)
  } catch (failure) {
    appLogger.warn('[AuthSession] 清除本地会话失败', { error: failureText(failure) })
  }
}

export function hasEverLoggedIn(): boolean {
  try {
    return Boolean(localStorage.getItem(EVER_LOGGED_IN_KEY))
  } catch {
    return false
  }
}

export function markEverLoggedIn(): void {
  try {
    localStorage.setItem(EVER_LOGGED_IN_KEY, '1')
  } catch {
    // Without this entry, the next start treats the user as new. Nothing else depends on it.
  }
}

/** Records the sign-out where it is saved at once: the browser may be killed before it has saved localStorage. */
export function noteSignOut(): void {
  try {
    durableStore.write(SIGNED_OUT_KEY, String(Date.now()))
  } catch {
    // Without this record, a killed browser may forget the sign-out.
  }
}

/**
 * How the last session ended, if the browser was killed just after that. localStorage may then still contain the data
 * of that session, and the app has to delete it again. "replaced" means that a user has signed in after the sign-out.
 */
export type LostSessionEnd = 'logout' | 'expired' | 'replaced' | null

/**
 * Like `findLostSessionEnd`, but for entries that were restored when the app was already running. The app may have
 * opened the session again although the user had signed out. So the session is deleted first.
 */
export function findLateSessionEnd(recovered: readonly string[]): LostSessionEnd {
  if (!recovered.includes(SIGNED_OUT_KEY)) return findLostSessionEnd(recovered)
  clearAuthSession()
  return findLostSessionEnd([SESSION_KEY, SIGNED_OUT_KEY])
}

/** Finds out from the restored keys whether a session had ended just before the browser was killed. */
export function findLostSessionEnd(recovered: readonly string[]): LostSessionEnd {
  const isSignedOut = recovered.includes(SIGNED_OUT_KEY)
  if (!recovered.includes(SESSION_KEY)) return null
  if (readAuthSession()) return isSignedOut ? 'replaced' : null
  if (!isSignedOut) return 'expired'
  try {
    // Without this entry, the app starts as after a sign-out, and deletes the user's records from the device.
    localStorage.removeItem(EVER_LOGGED_IN_KEY)
  } catch {
    // If the storage is blocked, no session can be read from it either.
  }
  return 'logout'
}

function buildRecord(token: string, user: SessionUserSnapshot): AuthSessionRecord {
  const now = Date.now()
  const known = SNAPSHOT_FIELDS.filter((field) => field in user).map((field) => [field, user[field]])
  return {
    schema: SCHEMA,
    token,
    user: Object.fromEntries(known) as SessionUserSnapshot,
    savedAt: now,
    lastValidatedAt: now,
    phoneKnown: hasPhoneField(user),
  }
}

/** The token is also stored under a key of its own, where the REST clients read it. */
function writeRecord(record: AuthSessionRecord): boolean {
  try {
    durableStore.write(SESSION_KEY, JSON.stringify(record))
    durableStore.write(TOKEN_KEY, record.token)
    return true
  } catch (failure) {
    appLogger.warn('[AuthSession] 写入本地会话失败', { error: failureText(failure) })
    return false
  }
}

function parseRecord(text: string | null): AuthSessionRecord | null {
  const record = parseObject<AuthSessionRecord>(text)
  const isValid =
    record?.schema === SCHEMA && typeof record.token === 'string' && record.token !== '' && isUser(record.user)
  return isValid ? record : null
}

/** Converts the session of an earlier release, which stored the user and the token separately. */
function adoptOldSession(): AuthSessionRecord | null {
  const token = localStorage.getItem(TOKEN_KEY)
  const user = parseObject<SessionUserSnapshot>(localStorage.getItem(OLD_USER_KEY))
  if (!token || !isUser(user)) return null
  const record = buildRecord(token, user)
  writeRecord(record)
  appLogger.info('[AuthSession] 已从旧分键存储迁移本地会话')
  return record
}

function parseObject<T extends object>(text: string | null): (Partial<T> & T) | null {
  try {
    const value: unknown = JSON.parse(text ?? 'null')
    return typeof value === 'object' ? (value as T) : null
  } catch {
    return null
  }
}

const isUser = (user: SessionUserSnapshot | null | undefined): user is SessionUserSnapshot =>
  Boolean(user?.id && user.username)
