/*
 * Tests the drawer as a whole: the real component runs with the real stores and router against a
 * test server, behind a stubbed `fetch` that notes each requested path. Time is faked, so that
 * swipe speed, warm-up, polling and the delayed collapse can be stepped through. Before each test
 * a new user signs in and the stores and the path are reset, because they live outside the
 * rendered tree and would carry over.
 */
import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { closeTopOverlay } from '@/core/navigation/back'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { useSidebarStore } from '@/core/navigation/sidebarStore'
import { markJobSeen } from '@/services/markJobSeen'
import { createTestServer } from '../../../server/testServer'
import { MobileSidebar } from './MobileSidebar'

const server = createTestServer()
const asked: string[] = []
let session: AuthContextValue
/**
 * Each sign-in takes the next number, so a second `signIn` in the same test gives another user.
 */
let phone = 13700000000

const app = (as = session) => (
  <AuthContext value={as}>
    <div className="app-root">
      <button type="button">打开菜单</button>
      <p>page</p>
      <p data-no-panel-swipe="">map</p>
      <p style={{ overflowX: 'auto' }}>photos</p>
    </div>
    <MobileSidebar />
  </AuthContext>
)
/**
 * Finds the panel in the closed state too, because closing only hides it.
 */
const drawer = () => document.querySelector<HTMLElement>('[data-slot="drawer"]')!
const isOpen = () => useSidebarStore.getState().isOpen
const open = () => act(async () => useSidebarStore.getState().open())
const close = () => act(async () => useSidebarStore.getState().close())
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const callsTo = (path: string) => asked.filter((call) => call === path).length

/**
 * Also gives the token to `apiClient`, so later requests are made for this user. The returned
 * value still has to be passed to `app`, because components read the user from the context.
 */
async function signIn() {
  const { token, user } = await server.signIn(String(phone++))
  apiClient.setToken(token)
  return { isAuthenticated: true, isLoading: false, token, user } as unknown as AuthContextValue
}

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  // The fake clock also moves along with the real one. Without this, `findBy` and `waitFor` could
  // wait for timers that nobody advances.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(390)
  vi.stubGlobal('fetch', (input: string, init?: RequestInit) => {
    asked.push(new URL(input).pathname.replace('/api', ''))
    return server.fetch(input, init)
  })
  localStorage.clear()
  session = await signIn()
  // Empties the array in place, because the `fetch` stub keeps writing to this same array.
  asked.length = 0
  useSidebarStore.setState({ isOpen: false })
  appRouter.push('/')
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe('a finger', () => {
  const touch = (clientX: number, clientY = 300) => ({ touches: [{ clientX, clientY }] })
  // Moves 12 px in the direction of `by` first and then the whole way. `ms` passes before the
  // finger is lifted, so it decides whether the swipe is slow or a flick. With `dy` = 40, the
  // first move is steeper than it is wide. The transform is read before the finger is lifted, as
  // no inline transform remains after that.
  const swipe = async (from: number, by: number, { ms = 1000, on = 'page', dy = 0 } = {}) => {
    const target = screen.getByText(on)
    fireEvent.touchStart(target, touch(from))
    fireEvent.touchMove(target, touch(from + Math.sign(by) * 12, 300 + dy))
    fireEvent.touchMove(target, touch(from + by, 300 + dy))
    const { transform } = drawer().style
    await pass(ms)
    await act(async () => fireEvent.touchEnd(target, { touches: [], changedTouches: touch(from + by).touches }))
    return transform
  }

  // The expected limits: a swipe may start up to 120 px from the left edge. A slow one must cover
  // about half of the 340 px drawer, so 171 px open it and 169 px don't. In 200 ms, 100 px are
  // enough.
  test.each([
    [120, 200, {}, true],
    [121, 200, {}, false],
    [20, 171, {}, true],
    [20, 169, {}, false],
    [20, 100, { ms: 200 }, true],
    [20, 200, { dy: 40 }, false],
    [20, 200, { on: 'map' }, false],
    [20, 200, { on: 'photos' }, false],
  ])('from x = %i by %i px, %j: open is %s', async (from, by, how, expected) => {
    render(app())
    // Makes the photos wider than their box, so that they can be scrolled sideways and the swipe
    // belongs to them.
    vi.spyOn(screen.getByText('photos'), 'scrollWidth', 'get').mockReturnValue(900)
    await swipe(from, by, how)
    expect([isOpen(), drawer().style.transform]).toEqual([expected, ''])
  })

  test('moves the panel, and a quick flick closes it although most of it is still visible', async () => {
    render(app())
    expect(await swipe(20, 170)).toBe('translateX(-50%)')
    // Sets a known state, however the swipe of exactly half the width has ended.
    await open()
    // 240 of the 340 px stay visible, so a slow swipe leaves the drawer open. The same distance in
    // 200 ms closes it.
    await swipe(300, -100)
    expect(isOpen()).toBe(true)
    await swipe(300, -100, { ms: 200 })
    expect(isOpen()).toBe(false)
  })

  test('does not open the drawer on other pages, above a picture, or while text is selected', async () => {
    render(app())
    act(() => useImageViewerStore.setState({ isOpen: true }))
    // This swipe starts near the edge and covers more than half the drawer, so only the open
    // picture can keep it from opening the drawer.
    await swipe(20, 200)
    act(() => useImageViewerStore.setState({ isOpen: false }))
    const selection = { isCollapsed: false, toString: () => 'words' } as Selection
    const select = vi.spyOn(document, 'getSelection').mockReturnValue(selection)
    await swipe(20, 200)
    select.mockRestore()
    await act(async () => appRouter.push('/notes'))
    await swipe(20, 200)
    expect(isOpen()).toBe(false)
  })
})

test('a closed drawer sends no requests; an open one loads once, and polls while a task is running', async () => {
  const jobs = server.world.records.table('remoteJobs')
  const job = jobs.insert(session.user!.id, { title: '整理相册', status: 'queued' })
  render(app())
  // Goes past the warm-up of 3 seconds, after which the content may already be rendered in the
  // closed drawer.
  await pass(4_000)
  expect(asked).toEqual([])

  await open()
  await screen.findByText('排队中，点进查看进度')
  const sources = ['/groups', '/remote-jobs', '/tracking/briefings', '/daily-digest', '/groups/badge']
  expect(sources.map(callsTo)).toEqual([1, 1, 1, 1, 1])
  // One poll interval: the queued job makes the tasks due for polling, and only they are requested
  // again.
  await pass(5_000)
  expect(sources.map(callsTo)).toEqual([1, 2, 1, 1, 1])

  await close()
  await pass(20_000)
  expect(callsTo('/remote-jobs')).toBe(2)
  await open()
  await pass(100)
  // The third request is the load on opening. A poll sent at once would make it four.
  expect(callsTo('/remote-jobs')).toBe(3)

  jobs.update(job, { status: 'done', completedAt: new Date().toISOString() })
  // The next poll is the fourth request and finds the job done. No task is running any more, so
  // the count must still be four after another 20 seconds.
  await pass(5_000)
  expect(await screen.findByText('待查看')).toBeTruthy()
  await act(async () => markJobSeen(job.id))
  expect(screen.queryByText('待查看')).toBeNull()
  await pass(20_000)
  expect(callsTo('/remote-jobs')).toBe(4)
})

test('a failed request does not affect the other lists, and the next user sees no data of the previous one', async () => {
  server.world.records.table('remoteJobs').insert(session.user!.id, { title: '我的任务', status: 'done' })
  server.fail({ path: '/groups' })
  server.fail({ path: '/tracking', status: 500 })
  const { rerender } = render(app())
  await open()
  await screen.findByText('我的任务')
  expect(screen.getByText('还没有群组')).toBeTruthy()
  expect(screen.getByText('每日精选')).toBeTruthy()
  server.dispose()
  // The new user ID changes the key of `SidebarContent`, which discards the old lists while the
  // drawer stays open.
  rerender(app(await signIn()))
  await screen.findByText('还没有任务会话')
  expect(screen.queryByText('我的任务')).toBeNull()
})

test('the open drawer has the focus and makes the page inert; closing it returns the focus', async () => {
  render(app())
  const menu = screen.getByText('打开菜单')
  const page = menu.parentElement!
  menu.focus()
  // The menu button is focused only once, before the loop. The second round therefore also depends
  // on the first one having returned the focus.
  for (const leave of [() => fireEvent.keyDown(document, { key: 'Escape' }), closeTopOverlay]) {
    await open()
    expect([document.activeElement, page.hasAttribute('inert')]).toEqual([drawer(), true])
    await act(async () => void leave())
    expect([isOpen(), document.activeElement, page.hasAttribute('inert')]).toEqual([false, menu, false])
  }
})

test('an entry closes the drawer and opens its page; an entry for the current page only closes it', async () => {
  render(app())
  await open()
  // The path is already `/`, where the chat entry leads, so the history must not grow.
  const entries = window.history.length
  fireEvent.click(await screen.findByRole('button', { name: '聊天' }))
  expect([isOpen(), window.history.length]).toEqual([false, entries])

  await open()
  // Tasks and groups both have a button with this name. The tasks come first.
  const [tasks] = await screen.findAllByRole('button', { name: '全部' })
  await act(async () => fireEvent.click(tasks!))
  expect([isOpen(), window.location.pathname + window.location.search]).toEqual([
    false,
    '/goals?seg=tasks&taskview=all',
  ])
})

test('the colours of the last 14 days ignore earlier days, and a click on a day searches for it', async () => {
  // The Swedish locale writes a local date as YYYY-MM-DD, the form of the keys in the heatmap.
  const today = new Date().toLocaleDateString('sv')
  const answer = Response.json({ heatmap: { [today]: 2, '2020-01-01': 90 } })
  const fetchAll = globalThis.fetch
  // A response body can be read only once, so each request gets a clone. Other requests go on to
  // the stub from `beforeEach`.
  vi.stubGlobal('fetch', async (input: string, init?: RequestInit) =>
    input.includes('/search/heatmap') ? answer.clone() : fetchAll(input, init),
  )
  render(app())
  await open()
  const day = await screen.findByRole('button', { name: `${today}：2 条记录` })
  expect(day.dataset.level).toBe('3')
  expect(within(day.parentElement!).getAllByRole('button')).toHaveLength(14)

  fireEvent.click(screen.getByRole('button', { name: /行动热力/ }))
  expect(screen.getByRole('button', { name: /近 90 天/ }).getAttribute('aria-expanded')).toBe('true')
  await close()
  // Longer than the 300 ms after which the closed card collapses, so the strip is back when the
  // drawer opens again.
  await pass(400)
  await open()
  await act(async () => fireEvent.click(screen.getByRole('button', { name: `${today}：2 条记录` })))
  await waitFor(() => expect(window.location.search).toBe(`?date=${today}`))
})
