import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { StrictMode } from 'react'
import { AuthProvider } from '@/auth/AuthProvider'
import { saveAuthSession } from '@/auth/sessionRecord'
import { useCompanionPreferences } from '@/companion/companionPreferences'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { useOnboardingStore, type OnboardingState } from '@/shell/launch/onboardingStore'
import { useThemeStore } from '@/shell/theme/themeStore'
import { createTestServer } from '../../server/testServer'
import { FirstNoteHint } from './FirstNoteHint'
import { shouldShowFirstNoteHint } from './hintsDue'
import { JourneyHint } from './JourneyHint'
import type { JourneyHintPage } from './journeyHints'
import { OnboardingGuard } from './OnboardingGuard'

let server = createTestServer()

const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))
const type = async (label: string, value: string) =>
  fireEvent.change(await screen.findByLabelText(label), { target: { value } })
const address = () => location.pathname + location.search + location.hash

async function ask(path: string, token: string) {
  const response = await server.fetch(`/api${path}`, { headers: { Authorization: `Bearer ${token}` } })
  return response.json()
}

async function signIn(phone?: string) {
  const session = await server.signIn(phone)
  saveAuthSession(session.token, session.user)
  return session
}

function open(path = '/') {
  history.replaceState(null, '', path)
  return render(
    <StrictMode>
      <AuthProvider>
        <OnboardingGuard>
          <p>the page</p>
        </OnboardingGuard>
      </AuthProvider>
    </StrictMode>,
  )
}

/** Simulates a reload, after which the store only has what was saved. */
async function reload() {
  cleanup()
  const stored = localStorage.getItem('velmorine-onboarding-completed')!
  useOnboardingStore.setState(useOnboardingStore.getInitialState(), true)
  localStorage.setItem('velmorine-onboarding-completed', stored)
  await useOnboardingStore.persist.rehydrate()
  open()
}

beforeAll(async () => {
  appLogger.enableConsoleLog = false
  await import('./OnboardingWizard') // The first import takes longer than `findBy…` waits.
})
beforeEach(() => {
  server = createTestServer()
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  apiClient.setToken(null)
  useOnboardingStore.setState(useOnboardingStore.getInitialState(), true)
  useCompanionPreferences.setState({ characters: {} })
  useThemeStore.getState().setTheme('purple')
  localStorage.clear()
})
afterEach(() => {
  server.dispose()
  vi.useRealTimers()
})

test('the wizard keeps what was typed after a failed save and a reload, and applies theme and companion at the end', async () => {
  const { token, user } = await signIn()
  open()
  await press('遇见我的管家')
  await type('怎么称呼你（选填）', ' 阿海 ')
  await press('创业者 / 一人公司')
  await press('森林')
  server.fail({ path: '/graph/user-info', status: 500, times: 1 })
  await press('认识管家')
  expect((await screen.findByRole('alert')).textContent).toBe('保存失败，已保留输入。请重试或跳过。')
  await press('认识管家')
  await screen.findByRole('heading', { name: '选一位陪伴管家' })
  expect(await ask('/graph/user-info', token)).toMatchObject({ nickname: '阿海', occupation: '创业者 / 一人公司' })

  await press('熊猫')
  await type('管家名字（选填）', '团团')
  await reload()
  expect(await screen.findByText('以后就叫我「团团」吧。')).toBeTruthy()
  expect(screen.getByRole('button', { name: '熊猫' }).getAttribute('aria-pressed')).toBe('true')
  expect(useThemeStore.getState().theme).toBe('purple')

  await type('管家名字（选填）', '  ')
  await press('进入岚汐记')
  expect(await screen.findByText('the page')).toBeTruthy()
  expect((await ask('/users/me/assistant-settings', token)).name).toBe('岚汐管家')
  expect(await ask('/users/me/onboarding-status', token)).toMatchObject({ completed: true })
  expect(useThemeStore.getState().theme).toBe('forest')
  expect(useCompanionPreferences.getState().characters).toEqual({ [user.id]: 'panda' })
})

test('skipping the wizard keeps the theme, and the next user of the device sees the wizard again', async () => {
  const { token } = await signIn()
  open('/notes')
  await press('遇见我的管家')
  await press('马卡龙')
  await press('先逛逛')
  expect(await screen.findByText('the page')).toBeTruthy()
  expect(address()).toBe('/')
  expect(useThemeStore.getState().theme).toBe('purple')
  await waitFor(async () => expect(await ask('/users/me/onboarding-status', token)).toMatchObject({ completed: true }))

  cleanup()
  await signIn('13900000001')
  open()
  expect(await screen.findByRole('button', { name: '遇见我的管家' })).toBeTruthy()
})

test('a double click on the button that skips a step does not skip the next one', async () => {
  await signIn()
  open()
  await press('遇见我的管家')
  const skip = await screen.findByRole('button', { name: '跳过资料' })
  fireEvent.click(skip)
  fireEvent.click(skip)
  expect(await screen.findByRole('heading', { name: '选一位陪伴管家' })).toBeTruthy()
})

test('a response that arrives after another user has signed in changes nothing for that user', async () => {
  await signIn()
  open()
  await press('遇见我的管家')
  await press('跳过资料')
  await press('小鸭')
  await type('管家名字（选填）', '团团')
  server.fail({ path: '/users/me/assistant-settings', delay: 50 })
  await press('进入岚汐记')
  act(() => useOnboardingStore.getState().bindUser('another'))
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(useOnboardingStore.getState()).toMatchObject({ isCompleted: false, userPreferences: {} })
  expect(useCompanionPreferences.getState().characters).toEqual({})
})

test('a user who has finished the wizard on another device sees the page at once', async () => {
  const { token } = await signIn()
  await server.fetch('/api/users/me/onboarding-complete', {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
  })
  open('/notes')
  expect(screen.queryByText('the page')).toBeNull()
  expect(await screen.findByText('the page')).toBeTruthy()
  expect(useOnboardingStore.getState()).toMatchObject({ isCompleted: true, journeyStarted: false })
})

test('the wizard overwrites nothing of an existing user whose status is late, and closes when the status arrives', async () => {
  const { token } = await signIn()
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  const send = (method: string, path: string, body: object) =>
    server.fetch(`/api${path}`, { method, headers, body: JSON.stringify(body) })
  await send('PATCH', '/users/me/assistant-settings', { name: '阿汐' })
  await send('PUT', '/graph/user-info', { nickname: '阿海', location: '厦门' })
  await send('POST', '/users/me/onboarding-complete', {})

  const mend = server.fail({ path: '/users/me/onboarding-status', status: 503 })
  open()
  await waitFor(() => press('遇见我的管家'))
  await press('学生')
  await press('认识管家')
  await press('进入岚汐记')
  expect(await screen.findByText('the page')).toBeTruthy()
  expect((await ask('/users/me/assistant-settings', token)).name).toBe('阿汐')
  expect(await ask('/graph/user-info', token)).toEqual({ nickname: '阿海', location: '厦门', occupation: '学生' })

  mend()
  cleanup()
  useOnboardingStore.setState({ isCompleted: false, userPreferences: {} })
  server.fail({ path: '/users/me/onboarding-status', delay: 6000 })
  vi.useFakeTimers({ shouldAdvanceTime: true })
  open()
  await act(() => vi.advanceTimersByTimeAsync(5100))
  await press('遇见我的管家')
  await act(() => vi.advanceTimersByTimeAsync(1000))
  expect(await screen.findByText('the page')).toBeTruthy()
  // The hints for new users aren't shown either.
  expect(useOnboardingStore.getState().journeyStarted).toBe(false)
})

test('a new user is told that another account has the chosen name, and can still be called by it', async () => {
  const other = await server.signIn('13900000009')
  const headers = { Authorization: `Bearer ${other.token}`, 'Content-Type': 'application/json' }
  await server.fetch('/api/auth/username', { method: 'PUT', headers, body: '{"username":"阿海"}' })
  const { token } = await signIn()
  open()
  await press('遇见我的管家')
  await type('怎么称呼你（选填）', '阿海')
  await press('认识管家')
  expect((await screen.findByRole('alert')).textContent).toContain('已有人用「阿海」作用户名')
  await press('认识管家')
  await screen.findByRole('heading', { name: '选一位陪伴管家' })
  expect(await ask('/graph/user-info', token)).toMatchObject({ nickname: '阿海' })
})

test('without a response within five seconds, the state of this device decides', async () => {
  await signIn()
  server.fail({ path: '/users/me/onboarding-status', delay: 60_000 })
  vi.useFakeTimers({ shouldAdvanceTime: true })
  const { container } = open()
  await act(() => vi.advanceTimersByTimeAsync(4_500))
  expect(container.textContent).toBe('')
  await act(() => vi.advanceTimersByTimeAsync(600))
  expect(await screen.findByRole('button', { name: '遇见我的管家' })).toBeTruthy()
})

test('a parameter in the URL shows the wizard, also on pages that never show it otherwise', async () => {
  await signIn()
  useOnboardingStore.setState({ isCompleted: true })
  open('/share/message?token=a&show-onboarding=1#x')
  await press('先逛逛')
  expect(await screen.findByText('the page')).toBeTruthy()
  cleanup()
  open('/share/message?token=a&show-onboarding=1#x')
  expect(await screen.findByRole('button', { name: '先逛逛' })).toBeTruthy()
  expect(address()).toBe('/share/message?token=a#x')
})

test.each([
  ['/', '/login?next=%2F'],
  ['/chat?sessionId=chat#m7', '/login?next=%2F%23m7'],
  ['/diaries/?id=3', '/login?next=%2Fdiaries%2F%3Fid%3D3'],
  ['/invite?code=1', '/invite?code=1'],
  ['/auth/wechat/callback?code=1', '/auth/wechat/callback?code=1'],
])('signed out, %s leads to %s', async (path, expected) => {
  open(path)
  expect(await screen.findByText('the page')).toBeTruthy()
  expect(address()).toBe(expected)
})

test('an account without a phone number is asked for one on every page', async () => {
  const session = await server.signIn()
  saveAuthSession(session.token, { ...session.user, phone: null })
  open('/invite')
  await waitFor(() => expect(location.pathname).toBe('/bind-phone'))
})

test('each page’s hint is closed separately, and the first jotting ends the hint of the home page', () => {
  const led = { ownerId: 'u', journeyStarted: true, isCompleted: true }
  const change = (state: Partial<OnboardingState>) => {
    cleanup()
    useOnboardingStore.setState(state)
  }
  const shown = (page: JourneyHintPage | 'home') => {
    cleanup()
    render(page === 'home' ? <FirstNoteHint /> : <JourneyHint page={page} />)
    return screen.queryByRole('complementary', { name: '使用建议' }) !== null
  }
  change({ ...led, journeyStarted: false })
  expect(shown('todos')).toBe(false)
  change(led)
  expect(shown('todos')).toBe(true)
  fireEvent.click(screen.getByRole('button', { name: '不再显示这条建议' }))
  expect([shown('todos'), shown('goals'), shown('home')]).toEqual([false, true, true])

  cleanup()
  const { markFirstNoteSaved } = useOnboardingStore.getState()
  expect(['other', 'u', 'u'].map(markFirstNoteSaved)).toEqual([false, true, false])
  expect(shown('home')).toBe(false)

  change({ userPreferences: { result: { kind: 'note', href: '/notes?id=1' } } })
  expect(shown('home')).toBe(true)
  expect(screen.getByRole('link').getAttribute('href')).toBe('/notes?id=1')
  expect(shouldShowFirstNoteHint(useOnboardingStore.getState())).toBe(false)
  expect(markFirstNoteSaved('u')).toBe(false)
})

test('finishing the wizard in another tab closes it in this one', async () => {
  await signIn()
  open()
  await screen.findByRole('button', { name: '先逛逛' })
  const name = 'velmorine-onboarding-completed'
  const stored = JSON.parse(localStorage.getItem(name)!) as { state: OnboardingState }
  localStorage.setItem(name, JSON.stringify({ ...stored, state: { ...stored.state, isCompleted: true } }))
  window.dispatchEvent(new StorageEvent('storage', { key: name }))
  expect(await screen.findByText('the page')).toBeTruthy()
})

test('a wizard that was finished in another tab while this one was loading is not shown', async () => {
  const { user } = await signIn()
  const state = { ...useOnboardingStore.getInitialState(), ownerId: user.id, isCompleted: true }
  localStorage.setItem('velmorine-onboarding-completed', JSON.stringify({ state, version: 0 }))
  open()
  expect(await screen.findByText('the page')).toBeTruthy()
})
