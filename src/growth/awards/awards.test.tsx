import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { Suspense } from 'react'
import { Toaster, toast } from 'sonner'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { dispatchGrowthAward } from '@/services/dispatchGrowthAward'
import { growthOf } from '../../../server/growth/growthOf'
import { createTestServer } from '../../../server/testServer'
import { useLevelUpGiftStore } from '../template/useLevelUpGiftStore'
import { useSystemProfile } from '../template/useSystemProfile'
import { sendDailyClaims } from './dailyClaims'
import { GrowthAwardHost } from './GrowthAwardHost'

const server = createTestServer()
const sent: string[] = []

afterEach(() => {
  toast.dismiss()
  vi.useRealTimers()
})

test('awards are shown, a postponed level-up returns at the next start, and daily claims are sent once a day', async () => {
  appLogger.enableConsoleLog = false
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 12, 21) })
  vi.stubGlobal('fetch', async (input: string, init?: RequestInit) => {
    if (input.includes('/daily-')) sent.push(JSON.parse(init?.body as string).featureKey ?? 'login')
    return server.fetch(input, init)
  })
  const { token, user } = await server.signIn()
  localStorage.setItem('userId', user.id)
  apiClient.setToken(token)
  const auth = { user, isAuthenticated: true, isLoading: false } as unknown as AuthContextValue
  const start = () =>
    render(
      <AuthContext value={auth}>
        <Suspense>
          <GrowthAwardHost />
        </Suspense>
        <Toaster />
      </AuthContext>,
    )
  appRouter.push('/diaries')
  const { unmount } = start()
  await waitFor(() => expect(sent).toEqual(['login', 'daily_diary']))
  appRouter.push('/diary-detail?id=1')
  appRouter.push('/diariesque')
  vi.setSystemTime(new Date(2026, 2, 13, 0, 1))
  appRouter.push('/')
  await waitFor(() => expect(sent).toEqual(['login', 'daily_diary', 'login']))

  dispatchGrowthAward(growthOf(server.world, user.id).grow(100, '写日记'))
  expect(await screen.findByText('成长值 +100')).toBeTruthy()
  expect(await screen.findByText('境界晋升')).toBeTruthy()
  fireEvent.click(screen.getByRole('button', { name: '稍后再领' }))
  await waitFor(() => expect(screen.queryByText('境界晋升')).toBeNull())
  unmount()

  start()
  const claim = await screen.findByRole('button', { name: '领取大礼包' })
  fireEvent.click(claim)
  fireEvent.click(claim)
  expect(await screen.findByText('晋升大礼包已领取')).toBeTruthy()
  expect(growthOf(server.world, user.id).profile()).toMatchObject({ starCoins: 100, pendingLevelUpGift: null })
})

test('an award during the first start does not cancel the profile request in progress', async () => {
  let readings = 0
  vi.stubGlobal('fetch', (input: string, init?: RequestInit) => {
    if (input.includes('/system/profile')) readings++
    return server.fetch(input, init)
  })
  const { token, user } = await server.signIn('13800000005')
  localStorage.setItem('userId', user.id)
  apiClient.setToken(token)
  server.fail({ path: '/system/profile', delay: 400 })
  const Realm = () => <p>{useSystemProfile().profile?.levelTitle}</p>
  render(
    <AuthContext value={{ user } as unknown as AuthContextValue}>
      <GrowthAwardHost />
      <Realm />
    </AuthContext>,
  )
  await screen.findByText('微光者')
  expect(readings).toBe(1)
  await waitFor(() => expect(readings).toBe(2))
  server.dispose()
})

test('a claim that could not be sent offline is sent with the next page change', async () => {
  appLogger.enableConsoleLog = false
  const { token } = await server.signIn('13800000003')
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  apiClient.setToken(token)
  const show = vi.fn()
  const link = vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  sendDailyClaims('lin', '/', show)
  await act(async () => {})
  link.mockRestore()
  sendDailyClaims('lin', '/focus', show)
  const shown = () => show.mock.calls.map(([{ label }]) => label)
  await waitFor(() => expect(new Set(shown())).toEqual(new Set(['今日登录', '打开专注'])))
})

test('the level-up dialog waits until the user has stopped typing', () => {
  vi.useFakeTimers()
  const { showGift } = useLevelUpGiftStore.getState()
  const gift = () => useLevelUpGiftStore.getState().pendingGift?.levelTitle
  fireEvent.input(document.body)
  showGift({ levelTitle: '拾星者', levelIndex: 1, coins: 100, unlockedSkills: [] })
  expect(gift()).toBeUndefined()
  vi.advanceTimersByTime(2_000)
  expect(gift()).toBe('拾星者')
})
