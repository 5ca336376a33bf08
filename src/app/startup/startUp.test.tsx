import { act, render } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { useLaunchReadyStore } from '@/shell/launch/launchReadyStore'
import { LaunchContentReadyRule, LaunchScreenController } from '@/shell/launch/LaunchScreenController'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { SessionExpiryHandler } from './SessionExpiryHandler'

vi.mock('@/core/platform/platform', async (actual) => ({ ...(await actual<object>()), isNativeApp: () => true }))

const root = document.documentElement
const stateAt = async (time: number) => {
  await act(() => vi.advanceTimersByTimeAsync(time - Date.now()))
  return root.dataset.appLaunch
}

beforeEach(() => {
  vi.useFakeTimers({ now: 0, shouldAdvanceTime: false })
  vi.spyOn(performance, 'now').mockImplementation(() => Date.now())
})

test('the launch screen disappears when the first page is ready, and at the latest after 8 seconds', async () => {
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true })
  nativePlugins.splashScreen = { ...nativePlugins.splashScreen, hide: async () => undefined }
  await import('../prepaint/launch')
  expect(root.dataset.appLaunch).toBe('visible')
  const { unmount } = render(<LaunchScreenController />)
  await stateAt(100)
  act(() => useLaunchReadyStore.getState().setContentReady())
  expect(await stateAt(599)).toBe('visible')
  expect(await stateAt(600)).toBe('fading')
  expect(await stateAt(1_049)).toBe('fading')
  expect(await stateAt(1_050)).toBeUndefined()
  unmount()

  // Another run, in which the page never becomes ready.
  vi.clearAllTimers()
  vi.resetModules()
  sessionStorage.clear()
  const startedAt = Date.now()
  await import('../prepaint/launch')
  expect(await stateAt(startedAt + 7_999)).toBe('visible')
  expect(await stateAt(startedAt + 8_000)).toBeUndefined()
})

test.each([
  ['/', false],
  ['/goals', true],
])('on %s, the launch screen disappears before the home page is ready: %s', (path, isReady) => {
  useLaunchReadyStore.setState({ contentReady: false })
  window.history.replaceState(null, '', path)
  render(
    <AuthContext value={{ isAuthenticated: true, isLoading: false } as AuthContextValue}>
      <LaunchContentReadyRule />
    </AuthContext>,
  )
  expect(useLaunchReadyStore.getState().contentReady).toBe(isReady)
})

test('five requests that fail with an expired login show one message, and none ends the offline mode', async () => {
  localStorage.setItem('token', `x.${btoa(JSON.stringify({ exp: 1 }))}.x`)
  vi.setSystemTime(10_000_000)
  vi.stubGlobal('fetch', async () => Response.json({ error: { message: '登录已过期' } }, { status: 401 }))
  const error = vi.spyOn(earlyToast, 'error')
  const clearSession = vi.fn()
  const inSession = (session: Partial<AuthContextValue>) => (
    <AuthContext value={{ clearSession, ...session } as AuthContextValue}>
      <SessionExpiryHandler />
    </AuthContext>
  )
  const { rerender } = render(inSession({ sessionStatus: 'offline-authed', isOfflineByChoice: true }))
  await apiClient.getWithVault('/vault/status', '').catch(() => undefined)
  expect(clearSession).not.toHaveBeenCalled()

  vi.setSystemTime(10_010_000)
  rerender(inSession({ sessionStatus: 'online-authed' }))
  await Promise.allSettled(Array.from({ length: 5 }, () => apiClient.get('/goals')))
  expect(error.mock.calls).toEqual([['登录已过期，请重新登录']])
  expect(clearSession).toHaveBeenCalledOnce()
})
