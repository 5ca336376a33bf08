import type { AppState } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { AppActivityStore } from './AppActivityStore'

const phone = vi.hoisted(() => {
  const remove = vi.fn(async () => undefined)
  return {
    remove,
    addListener: vi.fn(async (_event: string, _listener: (state: AppState) => void) => ({ remove })),
    getState: vi.fn<() => Promise<AppState>>(),
  }
})
vi.mock('@capacitor/app', () => ({ App: phone }))

afterEach(() => vi.restoreAllMocks())

const hidePage = (hidden: boolean) => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
  document.dispatchEvent(new Event('visibilitychange'))
}

test('leaving the app and returning give one snapshot each, and a slow connection still counts as online', () => {
  const seen: unknown[] = []
  const leave = AppActivityStore.subscribe(() => seen.push(AppActivityStore.getSnapshot()))
  hidePage(true)
  expect(document.documentElement.getAttribute('data-app-active')).toBe('false')
  const link = vi.spyOn(networkStatusMonitor, 'get')
  link.mockReturnValue({ ...networkStatusMonitor.get(), state: 'degraded' })
  hidePage(false)
  expect(seen).toEqual([
    { foreground: false, online: true },
    { foreground: true, online: true },
  ])
  leave()
  hidePage(true)
  expect(seen).toHaveLength(2)
})

test("a late result of the phone's state does not undo a newer event", async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  let answer: (state: AppState) => void = () => undefined
  phone.getState.mockReturnValue(new Promise((resolve) => (answer = resolve)))

  const leave = AppActivityStore.subscribe(() => undefined)
  const tell = phone.addListener.mock.calls[0]![1]
  tell({ isActive: false })
  answer({ isActive: true })
  await new Promise((resolve) => setTimeout(resolve))
  expect(AppActivityStore.getSnapshot().foreground).toBe(false)
  tell({ isActive: true })
  expect(AppActivityStore.getSnapshot().foreground).toBe(true)
  leave()
  await vi.waitFor(() => expect(phone.remove).toHaveBeenCalled())
})
