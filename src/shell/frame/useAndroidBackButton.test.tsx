import { renderHook } from '@testing-library/react'
import { appRouter } from '@/core/navigation/appRouter'
import { registerBackInterceptor } from '@/core/navigation/BackInterceptorStack'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { getPlatformName } from '@/core/platform/platform'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { useAndroidBackButton } from './useAndroidBackButton'

vi.mock('@/core/platform/platform', { spy: true })

const exitApp = vi.fn(async () => undefined)
const remove = vi.fn(async () => undefined)
const hint = vi.spyOn(earlyToast, 'info')
const back = vi.fn()
let press: (canGoBack?: boolean) => void = () => undefined

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers({ shouldAdvanceTime: false })
  vi.stubGlobal('navigation', undefined)
  vi.mocked(getPlatformName).mockReturnValue('android')
  const addListener = vi.fn(async (_event: string, listener: (event: { canGoBack: boolean }) => void) => {
    press = (canGoBack = false) => listener({ canGoBack })
    return { remove }
  })
  Object.assign(nativePlugins, { app: { exitApp, addListener } })
  vi.spyOn(appRouter, 'back').mockImplementation(back)
})
afterEach(() => vi.useRealTimers())

test('on the home page the first press shows a hint, and a second one within two seconds exits the app', () => {
  appRouter.push('/?sessionId=chat')
  renderHook(useAndroidBackButton)
  press()
  expect(hint.mock.calls).toEqual([['再按一次退出应用', { duration: 2000 }]])
  vi.advanceTimersByTime(2_500)
  press()
  expect(exitApp).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1_500)
  press()
  expect([hint.mock.calls.length, exitApp.mock.calls.length]).toEqual([2, 1])
})

test.each([
  ['/?sessionId=diary:7', '/'],
  ['/diary-detail?id=7', '/diaries'],
])('without history, a press leads from %s to %s', (opened, parent) => {
  appRouter.push(opened)
  renderHook(useAndroidBackButton)
  press()
  expect([window.location.pathname + window.location.search, hint.mock.calls.length]).toEqual([parent, 0])
})

test('without history, a press on the login page exits the app', () => {
  appRouter.push('/login?next=%2F')
  renderHook(useAndroidBackButton)
  press()
  expect([window.location.pathname, exitApp.mock.calls.length]).toEqual(['/login', 1])
})

test('each press first closes the topmost overlay; a quick double press goes back only once', async () => {
  const closers = [vi.fn(() => true), vi.fn(() => true)]
  const leave = closers.map(registerBackInterceptor)
  const { unmount } = renderHook(useAndroidBackButton)
  press(true)
  leave[1]!()
  press(true)
  leave[0]!()
  expect([...closers.map(({ mock }) => mock.calls.length), back.mock.calls.length]).toEqual([1, 1, 0])
  press(true)
  vi.advanceTimersByTime(100)
  press(true)
  expect(back).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(300)
  press(true)
  expect(back).toHaveBeenCalledTimes(2)
  unmount()
  await vi.waitFor(() => expect(remove).toHaveBeenCalledTimes(1))
})
