/*
 * Checks the stored session from saving to recovery, and how it is classified when the app starts.
 * The classification cases pass records in directly, while the later tests go through
 * localStorage, which is emptied before each test. The recovery cases first look for a lost ending
 * without a session, and then again after a new one was saved.
 */
import { appLogger } from '@/core/log/appLogger'
import {
  clearAuthSession,
  hasEverLoggedIn,
  markEverLoggedIn,
  readAuthSession,
  findLostSessionEnd,
  saveAuthSession,
  updateSessionToken,
  updateSessionUser,
  type AuthSessionRecord,
} from './sessionRecord'
import { classifySessionStatus } from './sessionStatus'

/**
 * Seven days in milliseconds, the same as the grace period in `classifySessionStatus`. That limit
 * is inclusive: a session confirmed exactly 604,800,000 ms ago still opens, and one more
 * millisecond closes it.
 */
const WEEK = 604_800_000
const NOW = 1_750_000_000_000
/**
 * `exp` counts seconds while the test's times are in milliseconds, so NOW - 1000 becomes
 * 1,749,999,999.
 */
const tokenUntil = (time: number) => `head.${btoa(JSON.stringify({ exp: time / 1000 }))}.sign`
/**
 * `secretField` is not a snapshot field and has to disappear on saving. `phone: null` still counts
 * as a phone field, because only the presence of the key matters.
 */
const user = { id: 'u1', username: '海', phone: null, secretField: 'x' }

const record = (fields: Partial<AuthSessionRecord>): AuthSessionRecord => ({
  schema: 1,
  token: tokenUntil(NOW - 1000),
  user,
  savedAt: NOW,
  lastValidatedAt: NOW,
  phoneKnown: true,
  ...fields,
})

beforeAll(() => {
  appLogger.enableConsoleLog = false
})
beforeEach(() => localStorage.clear())

test.each([
  ['no session, and never signed in', null, false, 'first-run'],
  ['no session, but signed in before', null, true, 'expired-needs-login'],
  ['an expired token, confirmed a week ago', record({ lastValidatedAt: NOW - WEEK }), true, 'offline-authed'],
  [
    'an expired token, confirmed a millisecond earlier',
    record({ lastValidatedAt: NOW - WEEK - 1 }),
    true,
    'expired-needs-login',
  ],
  [
    'a valid token, confirmed long ago',
    record({ token: tokenUntil(NOW + 9000), lastValidatedAt: 0 }),
    true,
    'offline-authed',
  ],
  ['an unreadable token, confirmed just now', record({ token: 'abc' }), true, 'offline-authed'],
  [
    'an expired token, never confirmed and saved long ago',
    record({ lastValidatedAt: undefined, savedAt: NOW - WEEK - 1 }),
    true,
    'expired-needs-login',
  ],
] as const)('%s', (_, stored, everLoggedIn, status) => {
  // `isTokenExpired` is given only the token, so the clock is set to NOW in addition to passing
  // `now`.
  vi.useFakeTimers({ now: NOW })
  expect(classifySessionStatus(stored, { everLoggedIn, now: NOW })).toBe(status)
  vi.useRealTimers()
})

test('the record contains only what the app needs of the user, and the token is also stored separately', () => {
  const saved = saveAuthSession('t1', user)!
  expect(saved.user).toEqual({ id: 'u1', username: '海', phone: null })
  expect(readAuthSession()).toEqual(saved)
  expect(updateSessionUser({ id: 'u1', username: '山' })).toMatchObject({ phoneKnown: false, user: { username: '山' } })
  expect(updateSessionToken('t2')).toBe(true)
  expect([readAuthSession()?.token, localStorage.getItem('token')]).toEqual(['t2', 't2'])
  markEverLoggedIn()
  clearAuthSession()
  // The mark of an earlier sign-in survives the clearing, so the next start asks for a login
  // instead of showing a first run.
  expect([readAuthSession(), localStorage.getItem('token'), hasEverLoggedIn()]).toEqual([null, null, true])
  expect([updateSessionToken('t3'), localStorage.getItem('token')]).toEqual([false, null])
})

test('a session of an earlier release is migrated, and a record with an unknown schema is deleted', () => {
  localStorage.setItem('auth_session', JSON.stringify(record({ schema: 2 as 1 })))
  localStorage.setItem('token', 'old')
  localStorage.setItem('user_snapshot', JSON.stringify({ id: 'u2', username: '旧' }))
  expect(readAuthSession()).toMatchObject({ schema: 1, token: 'old', user: { id: 'u2' }, phoneKnown: false })
  // The migration left `token` in place, so removing the old user is what stops a second adoption.
  localStorage.setItem('auth_session', '{"schema":2}')
  localStorage.removeItem('user_snapshot')
  expect(readAuthSession()).toBeNull()
  expect(localStorage.getItem('auth_session')).toBeNull()
})

test('a full or blocked storage causes no error', () => {
  const refuse = () => {
    throw new DOMException('denied', 'SecurityError')
  }
  vi.stubGlobal('localStorage', { getItem: refuse, setItem: refuse, removeItem: refuse })
  expect([saveAuthSession('t', user), readAuthSession(), hasEverLoggedIn()]).toEqual([null, null, false])
})

test.each([
  ['a sign-out', ['auth_session', 'auth_signed_out'], 'logout', false, 'replaced'],
  ['a session that ran out', ['auth_session', 'token'], 'expired', true, null],
  ['a draft', ['velmorine:chat-draft:u1:chat'], null, true, null],
])('%s that a killed browser had lost', (_, recovered, ending, isKnownDevice, endingBeforeNext) => {
  markEverLoggedIn()
  // The order matters: a lost sign-out removes the mark of an earlier sign-in, which
  // `hasEverLoggedIn` then reads.
  expect([findLostSessionEnd(recovered), hasEverLoggedIn()]).toEqual([ending, isKnownDevice])
  // After a new sign-in, a lost sign-out is still reported, but an expired session is not.
  saveAuthSession('t', user)
  expect(findLostSessionEnd(recovered)).toBe(endingBeforeNext)
})
