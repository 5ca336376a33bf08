/*
 * Tests the app shell as a whole: the kept pages, the tab bar, the sidebar and the update check.
 * Each test renders the real shell around three small pages, moves through the app router and
 * checks the document. The services are replaced by spies with fixed answers, and the window width
 * selects between tab bar and sidebar. The setup before each test restores the phone width and the
 * home address, so a test that needs the sidebar has to widen the window before it renders.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { toast } from 'sonner'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import { isNativeApp } from '@/core/platform/platform'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { GroupsApi } from '@/services/GroupsApi'
import { TrackingApi, type TabBadges } from '@/services/TrackingApi'
import { UsersApi } from '@/services/UsersApi'
import { useNavLayoutStore } from '../navigation/navLayout'
import { useSidebarSources } from '../navigation/sidebarSources'
import { HotUpdateService } from '../updates/HotUpdateService'
import { AppShell } from './AppShell'
import { PersistentTabLayout, type KeptTabPage } from './PersistentTabLayout'

// The module keeps its real behaviour until a test overrides one of its functions.
vi.mock('@/core/platform/platform', { spy: true })

/**
 * An input can hold both a draft and the focus, and the attribute exposes whether the page may
 * work.
 */
const Page = ({ name }: { name: string }) => <input aria-label={name} data-works={usePageActivity().canWork} />
/**
 * Replaces `Element.animate`. The result needs `cancel`, because the layout calls it when a slide
 * is cleaned up.
 */
const slides = vi.fn(() => ({ cancel() {} }))
const preload = vi.fn(async () => undefined)
/**
 * The order matters for the direction of the slides. Only the home page has content for the time
 * in which the session loads.
 */
const PAGES: KeptTabPage[] = [
  { route: '/', key: 'home', Page: () => <Page name="home" />, whileSessionLoads: 'a moment' },
  { route: '/notes', key: 'memory', Page: () => <Page name="memory" /> },
  { route: '/goals', key: 'goals', Page: () => <Page name="goals" /> },
]
/**
 * The same function twice, so its number of calls is the total of started preloads.
 */
const PRELOADS = [preload, preload]
const SIGNED_IN = { isAuthenticated: true, isLoading: false, token: 't', user: { id: 'u' } } as AuthContextValue
const app = (session = SIGNED_IN, children: ReactNode = <Page name="other" />) => (
  <AuthContext value={session}>
    <AppShell>
      <PersistentTabLayout pages={PAGES} preloads={PRELOADS}>
        {children}
      </PersistentTabLayout>
    </AppShell>
  </AuthContext>
)
const go = (address: string) => act(async () => appRouter.push(address))
const at = (name: string) => screen.getByLabelText<HTMLInputElement>(name)
const linkTo = (name: string) => screen.getByRole('link', { name })
const resizeTo = (width: number) => {
  vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(width)
  // Looks only for words in the query and ignores the width it names. Below 768 each `max-width`
  // query matches; other queries match if they mention `pointer`.
  const matches = (query: string) => (query.includes('max-width') ? width < 768 : query.includes('pointer'))
  vi.stubGlobal('matchMedia', (query: string) => ({
    matches: matches(query),
    // Changes are not announced to listeners, so the width has to be set before rendering.
    addEventListener() {},
    removeEventListener() {},
  }))
}

beforeEach(async () => {
  // Has to come before the spies below, because it would undo them.
  vi.restoreAllMocks()
  preload.mockClear()
  slides.mockClear()
  Object.assign(Element.prototype, { animate: slides })
  // Names just two tabs. The remaining ones are expected to follow after them.
  vi.spyOn(UsersApi, 'getNavLayout').mockResolvedValue({ primary: ['goals', 'assistant'] })
  vi.spyOn(UsersApi, 'getAssistantSettings').mockResolvedValue({ name: '小汐' })
  vi.spyOn(GroupsApi, 'getBadge').mockResolvedValue({ unreadCount: 120, pendingInviteCount: 0, total: 120 })
  // The time lies a minute ahead, so the content is newer than a visit made during the test.
  vi.spyOn(TrackingApi, 'getTabBadges').mockResolvedValue({
    asOf: new Date().toISOString(),
    tabs: { star: { latestAt: new Date(Date.now() + 60_000).toISOString() } },
    segments: {},
  } satisfies TabBadges)
  resizeTo(390)
  appRouter.push('/')
})

test('a main page stays mounted, but inactive, when the user leaves it; other pages are removed', async () => {
  const { rerender } = render(app())
  const home = at('home')
  fireEvent.change(home, { target: { value: 'draft' } })
  // Gives the page the focus, so that leaving it has something to take away.
  home.focus()
  await go('/drive')
  expect([at('home').dataset.works, at('other').dataset.works]).toEqual(['false', 'true'])
  expect(document.activeElement).toBe(document.body)
  // The trailing slash and the query must not keep the address from matching `/goals`.
  await go('/goals/?seg=todos')
  expect(screen.queryByLabelText('other')).toBeNull()
  // This page has not been opened yet, so it must not be mounted.
  expect(screen.queryByLabelText('memory')).toBeNull()
  await go('/')
  // Compares the element itself: a page that was mounted anew would have a different one.
  expect(at('home')).toBe(home)
  expect([home.value, home.dataset.works, at('goals').dataset.works]).toEqual(['draft', 'true', 'false'])

  rerender(app({ ...SIGNED_IN, isAuthenticated: false, isLoading: true }))
  // While the session loads, the goals page has nothing to show and disappears, whereas the home
  // page shows its text.
  expect([screen.queryByLabelText('goals'), screen.queryByText('a moment')]).toEqual([null, expect.anything()])
  rerender(app({ ...SIGNED_IN, isAuthenticated: false, user: null }))
  expect(document.querySelector('[data-page]')).toBeNull()
})

test('main pages slide in from the side of their tab; other pages appear without an animation', async () => {
  render(app())
  for (const path of ['/goals', '/', '/drive', '/notes']) await go(path)
  // Home to goals goes up from index 0 to 2 and starts at `10px`; the way back starts at `-10px`.
  // `/drive` is not a kept page, so neither entering it nor leaving it for `/notes` slides.
  expect(slides.mock.calls.map(([frames]: any) => frames[0].left)).toEqual(['10px', '-10px'])
})

test('the code of the other pages is preloaded, one at a time, and a failure does not stop that', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: false })
  preload.mockRejectedValueOnce(new Error('no network'))
  render(app())
  const counts: number[] = []
  // The pauses add up to 1,499, 1,500, 3,000 and 12,000 ms. The first preload starts at 1,500 and
  // fails, the second still follows at 3,000, and then none is left.
  for (const pause of [1_499, 1, 1_500, 9_000]) {
    await act(() => vi.advanceTimersByTimeAsync(pause))
    counts.push(preload.mock.calls.length)
  }
  expect(counts).toEqual([0, 1, 2, 2])
  vi.useRealTimers()
})

test("the tab bar has the account's order, marks new content, and reports a tap on the active tab", async () => {
  const tapped = vi.fn()
  window.addEventListener('velmorine:mobile-tab-retap', (event) => tapped((event as CustomEvent).detail))
  render(app())
  const star = await screen.findByRole('link', { name: '星图，有更新' })
  const tabs = () => screen.getAllByRole('link').map(({ textContent }) => textContent)
  // The text of the star tab includes the hidden notice inside its dot.
  expect(tabs()).toEqual(['行动', '助理', '记忆', '星图有更新', 'zu'])
  expect(document.documentElement.dataset.mobileTabbar).toBe('on')

  const entries = window.history.length
  fireEvent.click(screen.getByRole('link', { name: '助理' }))
  // The home tab was already active, so the tap is reported and the history does not grow.
  expect([tapped.mock.calls, window.history.length]).toEqual([[[{ path: '/' }]], entries])
  await act(async () => fireEvent.click(star))
  // The count is still 1, because a tap on another tab navigates without a report.
  expect([window.location.pathname, tapped.mock.calls.length]).toEqual(['/profile/graph', 1])
  await go('/notes/stream')
  expect([screen.queryByRole('navigation'), document.documentElement.dataset.mobileTabbar]).toEqual([null, undefined])
})

test('the mark for a finished task disappears when the task is deleted', async () => {
  const badges = vi.mocked(TrackingApi.getTabBadges)
  badges.mockResolvedValue({ asOf: '', tabs: { goals: { unviewedJobs: 1 } }, segments: {} })
  render(app())
  await screen.findByRole('link', { name: '行动，有更新' })
  // The new answer must be in place before the change is announced, since that triggers the next
  // request.
  badges.mockResolvedValue({ asOf: '', tabs: {}, segments: {} })
  recordsChanged('remote-job')
  await screen.findByRole('link', { name: '行动' })
})

test('the sidebar opens pages, and switches segments within the open page', async () => {
  resizeTo(1440)
  render(app())
  // One count is on the group's row and one on the item inside it.
  expect(await screen.findAllByText('99+')).toHaveLength(2)
  expect(linkTo('小汐').getAttribute('aria-current')).toBe('page')
  expect(document.querySelector('.app-root')!.getAttribute('data-shell')).toBe('on')
  fireEvent.click(screen.getByRole('button', { name: '收起助理' }))
  expect(screen.getByLabelText('120 条群组未读')).toBeTruthy()
  const pages = [{ id: 'home', label: '概览' }]
  // The user id has to equal that of the session, or the pages would be ignored.
  act(() => useSidebarSources.setState({ workspace: { userId: 'u', pages, temporary: false } }))
  fireEvent.click(screen.getByRole('button', { name: '展开zu' }))
  expect(linkTo('概览')).toBeTruthy()

  fireEvent.click(screen.getByRole('button', { name: '展开记忆' }))
  await act(async () => fireEvent.click(linkTo('日记')))
  expect(window.location.pathname + window.location.search).toBe('/notes?seg=diary')
  const page = at('memory')
  await act(async () => fireEvent.click(linkTo('网盘')))
  // The second link only switches the segment, so the page element is still the same one.
  expect([window.location.search, at('memory')]).toEqual(['?seg=assets', page])
  expect(linkTo('网盘').getAttribute('aria-current')).toBe('page')
  await go('/login')
  expect([screen.queryByRole('navigation'), screen.queryByText('跳到主内容')]).toEqual([null, null])
})

test('a double press checks for updates once, and a failed check does not report an up-to-date app', async () => {
  resizeTo(1000)
  vi.mocked(isNativeApp).mockReturnValue(true)
  let answer: (isFound: boolean) => void = () => undefined
  // Both checks get this one promise. It stays pending until the test answers, and the second
  // check then finds it already resolved.
  const check = vi.spyOn(HotUpdateService, 'performManualCheck').mockReturnValue(
    new Promise((resolve) => {
      answer = resolve
    }),
  )
  render(app())
  const button = screen.getByRole<HTMLButtonElement>('button', { name: '检查更新' })
  fireEvent.click(button)
  fireEvent.click(button)
  await vi.waitFor(() => expect(check).toHaveBeenCalled())
  expect([check.mock.calls.length, button.disabled]).toEqual([1, true])
  await act(async () => answer(false))
  expect(button.disabled).toBe(false)
  // Again no update is found, but this flag must change the message.
  HotUpdateService.hasCheckFailed = true
  await act(async () => fireEvent.click(button))
  const said = () => toast.getHistory().map((each) => 'title' in each && each.title)
  await vi.waitFor(() => expect(said()).toEqual(['已是最新版本', '检查更新失败，请稍后重试']))
})

test("the next user does not get the previous user's order", async () => {
  const { rerender } = render(app())
  await act(async () => vi.waitFor(() => expect(useNavLayoutStore.getState().layout.primary[0]).toBe('goals')))
  // The second account's request fails, so the order that is left must be the default one and not
  // that of the first account.
  vi.mocked(UsersApi.getNavLayout).mockRejectedValue(new Error('offline'))
  await act(async () => rerender(app({ ...SIGNED_IN, user: { id: 'v' } } as AuthContextValue)))
  expect(useNavLayoutStore.getState().layout.primary[0]).toBe('assistant')
})
