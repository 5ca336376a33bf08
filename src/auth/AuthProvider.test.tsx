import { act, render, screen, waitFor } from '@testing-library/react'
import { StrictMode, useLayoutEffect } from 'react'
import type { MockInstance } from 'vitest'
import { apiClient } from '@/core/http/apiClient'
import { streamEventSource } from '@/core/http/eventStream'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { holdSignInUntil, onSessionEnd } from '@/core/session/sessionEnd'
import { createTestServer } from '../../server/testServer'
import { AuthProvider } from './AuthProvider'
import { readAuthSession, saveAuthSession } from './sessionRecord'
import { useAuth, type AuthContextValue } from './useAuth'

const server = createTestServer()
const requests = vi.fn()
let auth: AuthContextValue
let openAnew: MockInstance

const sentTo = (path: string) => requests.mock.calls.filter(([url]) => String(url).endsWith(path)).length
const storedUser = () => readAuthSession()?.user.id
/** A sign-in after another user opens the page anew: here it is drawn anew. */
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

test('the first frame is signed in without a network; checks go on for a while and begin anew with the link', async () => {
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
  ['a passing refusal keeps the session', undefined, 'offline-authed'],
  ['a revoked one ends it', 'TOKEN_REVOKED', 'expired-needs-login'],
  ['an account that was deleted elsewhere leaves nothing here', 'AUTH_USER_NOT_FOUND', 'first-run'],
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

test('a session that nobody could confirm waits for the user, who may read on whatever the network says', async () => {
  const { user } = await server.signIn()
  saveAuthSession('expired', user)
  const record = readAuthSession()!
  localStorage.setItem('auth_session', JSON.stringify({ ...record, lastValidatedAt: Date.now() - 8 * 86_400_000 }))
  start()
  expect(screen.getByText('expired-needs-login -')).toBeTruthy()
  act(() => auth.enterOfflineMode())
  await shows(`offline-authed ${user.username}`)
  // A refusal would end the mode and delete the session.
  await expect(apiClient.get('/goals')).rejects.toMatchObject({ code: 'OFFLINE' })
  await expect(streamEventSource('/ai/chat/stream', vi.fn())).rejects.toMatchObject({ code: 'OFFLINE' })
  expect([requests.mock.calls, storedUser()]).toEqual([[], user.id])
  act(() => auth.leaveOfflineMode())
  await shows('expired-needs-login')
  await expect(apiClient.get('/healthz')).resolves.toBeTruthy()
})

test('a server that began anew, and knows no token of before, leads back to the sign-in', async () => {
  const { token, user } = await createTestServer().signIn()
  saveAuthSession(token, user)
  start()
  await shows('expired-needs-login')
})

test('a token without a user asks the server whose it is', async () => {
  const { token, user } = await server.signIn()
  localStorage.setItem('token', token)
  start()
  expect(auth.isLoading).toBe(true)
  await shows(`online-authed ${user.username}`)
  expect([auth.isLoading, storedUser()]).toEqual([false, user.id])
})

test('signing out takes everything along, and the next user waits until it is gone', async () => {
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
  holdSignInUntil(new Promise<void>((resolve) => (finishClearing = resolve)))
  requests.mockImplementation(async (url, init) =>
    String(url).endsWith('/auth/login') ? Response.json(second) : server.fetch(url, init),
  )
  // It has led somebody here who has an account already.
  localStorage.setItem('pending_invite_code', 'AB12')
  void auth.login('b', 'secret')
  // The late answer about the first user comes in the meantime.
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
])('who signs in at %s after somebody else gets a fresh page, and no request of the last one', async (at, next) => {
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

test('a sign-out without a link reaches the server later, by the token that it ends', async () => {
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

test('a refusal that was meant for the last session does not end the new one', async () => {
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

test('another tab that signs somebody else in makes this one start again', async () => {
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => undefined)
  const { token, user } = await server.signIn('13800000005')
  saveAuthSession(token, user)
  start()
  window.dispatchEvent(new StorageEvent('storage', { key: 'auth_session' }))
  expect(reload).not.toHaveBeenCalled()
  saveAuthSession('other', { id: 'other', username: '别人' })
  window.dispatchEvent(new StorageEvent('storage', { key: 'auth_session' }))
  await waitFor(() => expect(reload).toHaveBeenCalledOnce())
  // An upload would ask whether to leave.
  window.addEventListener('beforeunload', (event) => event.preventDefault(), { once: true })
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true)
})

test("a tab takes over the other tab's renewed token and bound phone; one on the login page follows a sign-in", async () => {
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

test('a phone that was just bound is known at the next start, without the server', async () => {
  const { token, user } = await server.signIn('13800000008')
  saveAuthSession(token, { ...user, phone: null })
  requests.mockRejectedValue(new TypeError('Failed to fetch'))
  const page = start()
  act(() => auth.setUser(user))
  page.unmount()
  start()
  expect([auth.user?.phone, auth.phoneKnown]).toEqual(['13800000008', true])
})

test('an answer from before a change of the account does not undo it', async () => {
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
