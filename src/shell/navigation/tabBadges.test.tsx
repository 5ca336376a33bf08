import { act, renderHook } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { GroupsApi } from '@/services/GroupsApi'
import { TrackingApi, type AssistantNotifications, type TabBadges } from '@/services/TrackingApi'
import { useAssistantNotificationCountSource } from './assistantCount'
import { DEFAULT_NAV_LAYOUT, useNavLayoutStore } from './navLayout'
import { useTabBadges } from './useTabBadges'

const NOW = Date.parse('2026-03-12T12:00:00Z')
const at = (minutes: number) => new Date(NOW + minutes * 60_000).toISOString()
const answer = (tabs: object, segments: object = {}, asOf = at(0)) => ({ asOf, tabs, segments }) as TabBadges
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const lit = (dots: Record<string, boolean>) => Object.keys(dots).filter((key) => dots[key])

let user = 0
const load = vi.spyOn(TrackingApi, 'getTabBadges')

beforeEach(() => {
  localStorage.clear()
  user += 1
  load.mockClear()
  useNavLayoutStore.setState({ layout: DEFAULT_NAV_LAYOUT })
  appLogger.enableConsoleLog = false
  vi.useFakeTimers({ now: NOW, shouldAdvanceTime: false })
})
afterEach(() => vi.useRealTimers())

const showBar = (activeTab = 'assistant', scopeKey = `user-${user}`) =>
  renderHook((props) => useTabBadges({ enabled: true, ...props }), { initialProps: { activeTab, scopeKey } })

test('a new device shows no dots until there is newer content; a hidden segment causes no dot', async () => {
  load.mockResolvedValue(answer({ memory: { latestAt: at(-1) }, star: { latestAt: null } }))
  const { result } = showBar()
  await pass(0)
  expect(lit(result.current.dots)).toEqual([])

  load.mockResolvedValue(answer({}, { 'memory:diary': { latestAt: at(1) } }))
  await pass(60_000)
  expect([lit(result.current.dots), lit(result.current.segmentDots)]).toEqual([['memory'], ['memory:diary']])
  const { secondary } = DEFAULT_NAV_LAYOUT
  const memory = { ...secondary.memory, hidden: ['diary'] }
  act(() => useNavLayoutStore.setState({ layout: { ...DEFAULT_NAV_LAYOUT, secondary: { ...secondary, memory } } }))
  expect(lit(result.current.dots)).toEqual([])
})

test('finished tasks keep their dot until they are opened; other dots disappear once the tab was open', async () => {
  load.mockResolvedValue(answer({ goals: { latestAt: at(-9), unviewedJobs: 2 }, star: { latestAt: at(5) } }))
  const { result } = showBar()
  await pass(0)
  expect(lit(result.current.dots)).toEqual(['goals', 'star'])
  await pass(6 * 60_000)
  act(() => ['goals', 'star', 'custom'].forEach(result.current.markTabSeen))
  expect(lit(result.current.dots)).toEqual(['goals'])
  expect(Object.keys(JSON.parse(localStorage.getItem('velmorine:tab-badges:seen:v1')!))).not.toContain('custom')
})

test("content that arrived while the tab was open counts as seen, by the server's clock instead of the device's", async () => {
  load.mockResolvedValue(answer({ memory: { latestAt: at(29) } }, {}, at(30)))
  const { result, rerender } = showBar('memory')
  await pass(0)
  rerender({ activeTab: 'star', scopeKey: `user-${user}` })
  expect(lit(result.current.dots)).toEqual([])
})

test('content that was seen between two responses causes no dot after leaving', async () => {
  load.mockResolvedValue(answer({}))
  const { result, rerender } = showBar('assistant')
  await pass(50_000)
  rerender({ activeTab: 'memory', scopeKey: `user-${user}` })
  load.mockResolvedValue(answer({ assistant: { latestAt: at(0.5) } }, {}, at(1)))
  await pass(10_000)
  expect(lit(result.current.dots)).toEqual([])
})

test('a component that joins a running poll has its dots at once, another user never, and an old response is ignored', async () => {
  load.mockResolvedValue(answer({ goals: { unviewedJobs: 1 } }))
  const { result, rerender } = showBar()
  await pass(0)
  expect(lit(showBar().result.current.dots)).toEqual(['goals'])
  expect(load).toHaveBeenCalledTimes(1)

  let answerLate: (badges: TabBadges) => void = () => undefined
  load.mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
  act(() => result.current.refresh())
  load.mockResolvedValue(answer({}))
  await act(async () => result.current.refresh())
  await act(async () => answerLate(answer({ goals: { unviewedJobs: 1 } })))
  expect(lit(result.current.dots)).toEqual([])

  load.mockResolvedValue(answer({ goals: { unviewedJobs: 1 } }))
  await act(async () => result.current.refresh())
  load.mockReturnValue(new Promise(() => undefined))
  rerender({ activeTab: 'assistant', scopeKey: 'somebody else' })
  expect([result.current.badges, lit(result.current.dots)]).toEqual([undefined, []])
})

test('3 notices, 2 group messages and 1 task are shown as 6, on phones only; opening the task updates the number', async () => {
  const width = vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(390)
  load.mockResolvedValue(answer({ goals: { unviewedJobs: 1 } }))
  vi.spyOn(TrackingApi, 'getUnreadNotifications').mockResolvedValue({ unreadCount: 3, items: [], asOf: at(0) })
  vi.spyOn(GroupsApi, 'getBadge').mockResolvedValue({ unreadCount: 2, pendingInviteCount: 0, total: 2 })
  const acknowledge = vi.spyOn(TrackingApi, 'markBadgeSeen').mockRejectedValueOnce(new Error()).mockResolvedValue(null)

  const count = () =>
    renderHook((userId) => useAssistantNotificationCountSource({ enabled: true, userId }), {
      initialProps: `user-${user}`,
    })
  const { result, rerender, unmount } = count()
  await pass(0)
  expect(result.current).toEqual({ count: 6, unviewedJobs: 1 })

  load.mockResolvedValue(answer({ goals: { unviewedJobs: -1 } }))
  await act(async () => window.dispatchEvent(new Event('velmorine:remote-job-seen-changed')))
  expect(result.current).toEqual({ count: 5, unviewedJobs: 0 })

  // The server doesn't know yet when the user last saw the notices, so the app sends it the time of the response. The
  // first request fails, and the app tries again after the next response.
  expect(acknowledge.mock.calls).toEqual([['assistant_notifications', at(0)]])
  vi.mocked(TrackingApi.getUnreadNotifications).mockResolvedValue({ unreadCount: 3, items: [], asOf: at(1) })
  await pass(180_000)
  expect(acknowledge.mock.calls).toEqual([at(0), at(1)].map((time) => ['assistant_notifications', time]))

  // The user changes while the request for the previous user's notices is pending.
  let answerLate: (notices: AssistantNotifications) => void = () => undefined
  const late = new Promise<AssistantNotifications>((resolve) => (answerLate = resolve))
  vi.mocked(TrackingApi.getUnreadNotifications).mockReturnValueOnce(late)
  await pass(60_000)
  vi.mocked(TrackingApi.getUnreadNotifications).mockResolvedValue({ unreadCount: 4, items: [], asOf: at(2) })
  load.mockResolvedValue(answer({}))
  vi.mocked(GroupsApi.getBadge).mockReturnValue(new Promise(() => undefined))
  rerender('the next')
  expect(result.current.count).toBe(0)
  await act(async () => answerLate({ unreadCount: 3, items: [], asOf: at(2) }))
  expect(result.current.count).toBe(4)

  unmount()
  width.mockReturnValue(768)
  expect(count().result.current).toEqual({ count: 0, unviewedJobs: 0 })
})
