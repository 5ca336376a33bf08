import { act, render, screen, waitFor } from '@testing-library/react'
import { StrictMode, useLayoutEffect } from 'react'
import type { MockInstance } from 'vitest'
import { apiClient } from '@/core/http/apiClient'
import { streamEventSource } from '@/core/http/eventStream'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { delaySignInUntil, onSessionEnd } from '@/core/session/sessionEnd'
import { createTestServer } from '../../server/testServer'
import { AuthProvider } from './AuthProvider'
import { keepLastUsername, readLastUsername } from './lastUsername'
import { readAuthSession, saveAuthSession } from './sessionRecord'
import { useAuth, type AuthContextValue } from './useAuth'

const server = createTestServer()
const requests = vi.fn()
let auth: AuthContextValue
let openAnew: MockInstance

const sentTo = (path: string) => requests.mock.calls.filter(([url]) => String(url).endsWith(path)).length
const storedUser = () => readAuthSession()?.user.id
/** Signing in after another user reloads the page. In this test, the page is rendered again instead. */
const freshPage = async (page: { unmount: () => void }) => {
  await waitFor(() => expect(openAnew).toHaveBeenCalledOnce())
  networkStatusMonitor.holdOffline(false)
  page.unmount()
  start()
}
const linkReturns = () => networkService['change']({ connected: true, connectionType: 'wifi' })

function Probe() {
  const value = useAuth()
  useLayoutEffect(() => {
    auth = value
  }, [value])
  return <p>{`${value.sessionStatus} ${value.isAuthenticated ? value.user?.username : '-'}`}</p>
}
const start = () =>
  render(
    <StrictMode>
      <AuthProvider>
        <Probe />
      </AuthProvider>
    </StrictMode>,
  )
const shows = (text: string) => screen.findByText((shown) => shown.startsWith(text))

beforeAll(() => {
  appLogger.enableConsoleLog = false
})
beforeEach(() => {
  localStorage.clear()
  apiClient.setToken(null)
  requests.mockReset().mockImplementation((input, init) => server.fetch(input, init))
  vi.stubGlobal('fetch', requests)
  openAnew = vi.spyOn(location, 'replace').mockReset()
})
afterEach(() => {
  server.dispose()
  vi.useRealTimers()
})

test('a stored session opens without a network; checks are retried for a while, and again when the connection is back', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: false })
  const { token, user } = await server.signIn()
  saveAuthSession(token, user)
  requests.mockRejectedValue(new TypeError('Failed to fetch'))
  start()
  expect(screen.getByText(`offline-authed ${user.username}`)).toBeTruthy()

  const checks: number[] = []
  const series = async () => {
    for (const delay of [5000, 30_000, 120_000, 600_000]) {
      await act(() => vi.advanceTimersByTimeAsync(delay - 1))
      checks.push(sentTo('/auth/me'))
      await act(() => vi.advanceTimersByTimeAsync(1))
    }
  }
  await act(() => vi.advanceTimersByTimeAsync(0))
  await series()
  await act(() => vi.advanceTimersByTimeAsync(3_600_000))
  expect([checks, sentTo('/auth/me')]).toEqual([[1, 2, 3, 4], 5])

  linkReturns()
  await act(() => vi.advanceTimersByTimeAsync(0))
  await series()
  expect([checks.slice(4), sentTo('/auth/me')]).toEqual([[6, 7, 8, 9], 10])
  expect(auth.sessionStatus).toBe('offline-authed')
})

test('the server confirms the user and renews the token', async () => {
  const { token, user } = await server.signIn()
  saveAuthSession(token, { ...user, username: '旧名' })
  vi.useFakeTimers({ now: Date.now() + 2000 })
  start()
  await shows(`online-authed ${user.username}`)
  await waitFor(() => expect(auth.token).not.toBe(token))
  expect([readAuthSession()?.token, apiClient.getToken()]).toEqual([auth.token, auth.token])
})

test.each([
  ['a temporary refusal keeps the session', undefined, 'offline-authed'],
  ['a revoked token ends the session', 'TOKEN_REVOKED', 'expired-needs-login'],
  ['an account that was deleted elsewhere is removed from this device', 'AUTH_USER_NOT_FOUND', 'first-run'],
])('%s', async (_, code, status) => {
  const { token, user } = await server.signIn()
  saveAuthSession(token, user)
  server.fail({ path: '/auth/me', status: 401, code })
  start()
  await waitFor(() => expect(sentTo('/auth/me')).toBe(1))
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)))
  await shows(status)
  expect(storedUser()).toBe(code ? undefined : user.id)
})

test('a session unconfirmed for too long needs a sign-in, but the user can read offline, without any request', async () => {
  const { user } = await server.signIn()
  saveAuthSession('expired', user)
  const record = readAuthSession()!
  localStorage.setItem('auth_session', JSON.stringify({ ...record, lastValidatedAt: Date.now() - 8 * 86_400_000 }))
  start()
  expect(screen.getByText('expired-needs-login -')).toBeTruthy()
  act(() => auth.enterOfflineMode())
  await shows(`offline-authed ${user.username}`)
  // No request is sent: if the server refused one, the offline mode would end and the session would be deleted.
  await expect(apiClient.get('/goals')).rejects.toMatchObject({ code: 'OFFLINE' })
  await expect(streamEventSource('/ai/chat/stream', vi.fn())).rejects.toMatchObject({ code: 'OFFLINE' })
  expect([requests.mock.calls, storedUser()]).toEqual([[], user.id])
  act(() => auth.leaveOfflineMode())
  await shows('expired-needs-login')
  await expect(apiClient.get('/healthz')).resolves.toBeTruthy()
})

test('if the server no longer knows the token, the user has to sign in again', async () => {
  const { token, user } = await createTestServer().signIn()
  saveAuthSession(token, user)
  start()
  await shows('expired-needs-login')
})

test('if only a token is stored, the server is asked whose it is', async () => {
  const { token, user } = await server.signIn()
  localStorage.setItem('token', token)
  start()
  expect(auth.isLoading).toBe(true)
  await shows(`online-authed ${user.username}`)
  expect([auth.isLoading, storedUser()]).toEqual([false, user.id])
})

test('a sign-out deletes everything, and the next sign-in waits for that', async () => {
  const ended: string[] = []
  for (const slot of ['theme', 'drafts', 'vault'] as const)
    onSessionEnd(slot, () => {
      ended.push(`${slot} ${apiClient.getToken() ? 'signed in' : 'signed out'}`)
      if (slot === 'vault') throw new Error('broken')
    })
  const first = await server.signIn('13800000001')
  const second = await server.signIn('13800000002')
  saveAuthSession(first.token, first.user)
  server.fail({ path: '/auth/me', delay: 100, times: 1 })
  const page = start()
  await waitFor(() => expect(sentTo('/auth/me')).toBe(1))

  act(() => auth.logout())
  const [, leaving] = requests.mock.calls.find(([url]) => String(url).endsWith('/auth/logout'))!
  expect(leaving.headers.Authorization).toBe(`Bearer ${first.token}`)
  expect(ended).toEqual(['drafts signed in', 'vault signed in', 'theme signed in'])
  expect([auth.sessionStatus, auth.user, auth.token, storedUser(), localStorage.getItem('token')]).toEqual([
    'first-run',
    null,
    null,
    undefined,
    null,
  ])

  let finishClearing = () => {}
  delaySignInUntil(new Promise<void>((resolve) => (finishClearing = resolve)))
  requests.mockImplementation(async (url, init) =>
    String(url).endsWith('/auth/login') ? Response.json(second) : server.fetch(url, init),
  )
  // The user has followed an invitation, but already has an account. So the sign-in has to delete the unused code.
  localStorage.setItem('pending_invite_code', 'AB12')
  void auth.login('b', 'secret')
  // Meanwhile, the delayed response of `/auth/me` for the first user arrives.
  await act(() => new Promise((resolve) => setTimeout(resolve, 150)))
  expect(auth.user).toBeNull()
  expect(openAnew).not.toHaveBeenCalled()
  finishClearing()
  await freshPage(page)
  await shows('online-authed')
  expect([auth.sessionStatus, auth.user?.id, storedUser()]).toEqual(['online-authed', second.user.id, second.user.id])
  expect(localStorage.getItem('pending_invite_code')).toBeNull()
})

test.each([
  ['/login?next=%2Fdiaries&invite=AB12', '/login?next=%2Fdiaries'],
  ['/auth/wechat/callback?code=used&state=s', '/'],
  ['/bind-phone?wechatInfo=%7B%22ticket%22%3A%22used%22%7D', '/'],
])('signing in at %s after another user reloads the page and stops the requests of that user', async (at, next) => {
  const first = await server.signIn('13800000003')
  const second = await server.signIn('13800000004')
  saveAuthSession(first.token, first.user)
  start()
  await shows('online-authed')
  act(() => auth.logout())
  history.replaceState(null, '', at)
  localStorage.setItem('pending_invite_code', 'AB12')
  requests.mockImplementation(() => Promise.resolve(Response.json(second)))
  window.addEventListener('beforeunload', (event) => event.preventDefault())
  void auth.smsLogin('13800000004', '123456', 'AB12')
  await waitFor(() => expect(openAnew).toHaveBeenCalledWith(next))
  expect([storedUser(), localStorage.getItem('pending_invite_code')]).toEqual([second.user.id, null])
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true)
  await expect(apiClient.post('/todos', { title: '还在路上' })).rejects.toMatchObject({ code: 'OFFLINE' })
  networkStatusMonitor.holdOffline(false)
})

test('a sign-out while offline is sent to the server later, with the token that it ends', async () => {
  const { token, user } = await server.signIn('13800000009')
  saveAuthSession(token, user)
  start()
  await shows('online-authed')
  const left = auth.token!
  const mend = server.fail({ path: '/auth/logout', drop: true })
  act(() => auth.logout())
  await waitFor(() => expect(sentTo('/auth/logout')).toBe(1))
  mend()
  window.dispatchEvent(new Event('online'))
  const isOver = async () =>
    (await server.fetch('/api/auth/me', { headers: { Authorization: `Bearer ${left}` } })).status === 401
  await waitFor(async () => expect(await isOver()).toBe(true))
})

test('a refusal that was meant for the previous session does not end the new one', async () => {
  const first = await server.signIn('13800000003')
  const second = await server.signIn('13800000004')
  saveAuthSession(first.token, first.user)
  let refuse = () => {}
  requests.mockImplementation(async (url) => {
    if (String(url).endsWith('/auth/login')) return Response.json(second)
    await new Promise<void>((resolve) => (refuse = resolve))
    return Response.json({ code: 'TOKEN_REVOKED' }, { status: 401 })
  })
  const page = start()
  await waitFor(() => expect(sentTo('/auth/me')).toBe(1))
  void auth.login('b', 'secret')
  const refuseFirst = refuse
  await freshPage(page)
  refuseFirst()
  await act(() => new Promise((resolve) => setTimeout(resolve, 20)))
  expect([auth.user?.id, storedUser()]).toEqual([second.user.id, second.user.id])
})

test('when another tab signs in a different user, this tab reloads', async () => {
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => undefined)
  const { token, user } = await server.signIn('13800000005')
  saveAuthSession(token, user)
  start()
  window.dispatchEvent(new StorageEvent('storage', { key: 'auth_session' }))
  expect(reload).not.toHaveBeenCalled()
  saveAuthSession('other', { id: 'other', username: '别人' })
  window.dispatchEvent(new StorageEvent('storage', { key: 'auth_session' }))
  await waitFor(() => expect(reload).toHaveBeenCalledOnce())
  // An upload would ask for confirmation before the page is left, which must not stop the reload.
  window.addEventListener('beforeunload', (event) => event.preventDefault(), { once: true })
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true)
})

test('a tab takes over a renewed token and a bound phone from another tab, and a login page follows its sign-in', async () => {
  const reload = vi.spyOn(location, 'reload').mockReset()
  const { token, user } = await server.signIn('13800000006')
  const renewed = (await server.signIn('13800000006')).token
  saveAuthSession(token, { ...user, phone: null })
  requests.mockRejectedValue(new TypeError('Failed to fetch'))
  const page = start()
  saveAuthSession(renewed, user)
  act(() => void window.dispatchEvent(new StorageEvent('storage', { key: 'auth_session' })))
  expect([auth.token, apiClient.getToken(), auth.user?.phone]).toEqual([renewed, renewed, '13800000006'])
  expect(reload).not.toHaveBeenCalled()
  page.unmount()

  localStorage.clear()
  apiClient.setToken(null)
  start()
  await shows('first-run')
  saveAuthSession(renewed, user)
  window.dispatchEvent(new StorageEvent('storage', { key: 'auth_session' }))
  await waitFor(() => expect(reload).toHaveBeenCalledOnce())
})

test('two tabs that start together are both confirmed, although one renews the token of the other', async () => {
  const { token, user } = await server.signIn('13800000007')
  saveAuthSession(token, user)
  server.fail({ path: '/auth/me', delay: 60, times: 1 })
  start()
  await waitFor(() => expect(sentTo('/auth/me')).toBe(1))
  saveAuthSession((await server.signIn('13800000007')).token, user)
  await shows(`online-authed ${user.username}`)
})

test('a newly bound phone is known at the next start, even without the server', async () => {
  const { token, user } = await server.signIn('13800000008')
  saveAuthSession(token, { ...user, phone: null })
  requests.mockRejectedValue(new TypeError('Failed to fetch'))
  const page = start()
  act(() => auth.setUser(user))
  page.unmount()
  start()
  expect([auth.user?.phone, auth.phoneKnown]).toEqual(['13800000008', true])
})

test('the sign-in form fills in the new name after a change of the name or the phone number', async () => {
  const { token, user } = await server.signIn()
  saveAuthSession(token, user)
  start()
  keepLastUsername(user.username)
  act(() => auth.setUser({ ...user, username: '阿木' }))
  expect(readLastUsername()).toBe('阿木')
  keepLastUsername(user.phone!)
  act(() => auth.setUser({ ...user, phone: '13800000009' }))
  expect(readLastUsername()).toBe('13800000009')
})

test('a response requested before a change of the account does not undo the change', async () => {
  const { token, user } = await server.signIn()
  saveAuthSession(token, { ...user, phone: null })
  const old = Response.json({ ...user, phone: null })
  let answer: (response: Response) => void
  requests.mockImplementationOnce(() => new Promise<Response>((resolve) => (answer = resolve)))
  start()
  await waitFor(() => expect(sentTo('/auth/me')).toBe(1))
  act(() => auth.setUser(user))
  answer!(old)
  await shows('online-authed')
  expect([auth.user?.phone, readAuthSession()?.user.phone]).toEqual([user.phone, user.phone])
})
