/** The signed-in session as this device keeps it, so that the app opens without asking the server. */
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { lastingStore } from '@/core/storage/lastingStore'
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
  /** False when the server left the phone out. The account may have one all the same. */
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
    for (const key of [SESSION_KEY, TOKEN_KEY, OLD_USER_KEY]) lastingStore.remove(key)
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
    // The next start then greets a newcomer; nothing else depends on it.
  }
}

/** The browser may be killed before it has written the sign-out down. */
export function noteSignOut(): void {
  try {
    lastingStore.write(SIGNED_OUT_KEY, String(Date.now()))
  } catch {
    // Then the sign-out is as lasting as the browser makes it.
  }
}

/** "replaced": after the sign-out somebody has signed in, and what the last user left behind is there again. */
export type LostEnding = 'logout' | 'expired' | 'replaced' | null

/** As `readLostEnding`, once the app runs: it has renewed the session by then, so the sign-out itself counts. */
export function readLateEnding(recovered: readonly string[]): LostEnding {
  if (!recovered.includes(SIGNED_OUT_KEY)) return readLostEnding(recovered)
  clearAuthSession()
  return readLostEnding([SESSION_KEY, SIGNED_OUT_KEY])
}

/** Takes what the last start had lost, and says whether a session's end was among it. */
export function readLostEnding(recovered: readonly string[]): LostEnding {
  const isSignedOut = recovered.includes(SIGNED_OUT_KEY)
  if (!recovered.includes(SESSION_KEY)) return null
  if (readAuthSession()) return isSignedOut ? 'replaced' : null
  if (!isSignedOut) return 'expired'
  try {
    // As right after the sign-out: the device's records go once more.
    localStorage.removeItem(EVER_LOGGED_IN_KEY)
  } catch {
    // Nothing can be read either.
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

/** The token stands beside the record too: the REST clients read it there. */
function writeRecord(record: AuthSessionRecord): boolean {
  try {
    lastingStore.write(SESSION_KEY, JSON.stringify(record))
    lastingStore.write(TOKEN_KEY, record.token)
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

/** Earlier releases kept the user and the token apart. */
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
