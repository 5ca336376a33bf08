/*
 * Checks where going back leads and which overlay it closes first. Page changes go to a fake
 * router that only records them, while the overlays use the real handler stack and stores. Two
 * tests replace the browser's `navigation` object to describe the history entry before the current
 * one.
 */
import { closeTopOverlay, navigateBack } from './back'
import { registerBackInterceptor } from './BackInterceptorStack'
import { isImageViewerOpen, setImageViewerCloseHook, useImageViewerStore } from './imageViewerStore'
import { useSidebarStore } from './sidebarStore'

const router = { back: vi.fn(), replace: vi.fn() }
beforeEach(() => vi.clearAllMocks())

// A slash at the end of the path makes no difference. The start page has no parent, so nothing is
// called there.
test.each([
  ['/diary-detail', '/diaries'],
  ['/groups/join/', '/groups'],
  ['/profile/theme', '/profile'],
  ['/workout/play', '/workout'],
  ['/p/finance/create', '/p/finance'],
  ['/p/finance', '/'],
  ['/goals', '/'],
  ['/', undefined],
])('without history %s goes back to %s', (pathname, target) => {
  navigateBack(router, { pathname, canGoBack: false })
  expect(router.replace.mock.calls).toEqual(target === undefined ? [] : [[target]])
})

// `/x/` and `/x` are the same page, so that fallback is passed over for `/`. Otherwise, back would
// seem to do nothing.
test('a caller may name another parent, but not the page itself, and history comes before both', () => {
  navigateBack(router, { pathname: '/x', canGoBack: false, fallback: '/assistant-settings/' })
  navigateBack(router, { pathname: '/x/', canGoBack: false, fallback: '/x' })
  expect(router.replace.mock.calls).toEqual([['/assistant-settings'], ['/']])
  navigateBack(router, { pathname: '/diary-detail', canGoBack: true })
  expect(router.back).toHaveBeenCalledTimes(1)
  expect(router.replace).toHaveBeenCalledTimes(2)
})

test('back closes the newest overlay only, then picture viewer and drawer together', () => {
  const dialogs = ['old', 'new']
  const leave = dialogs.map((dialog) =>
    registerBackInterceptor(() => {
      // The handlers stay registered after their dialog has closed. Returning false then lets the
      // back action pass on to the next handler, and finally to picture viewer and drawer.
      if (!dialogs.includes(dialog)) return false
      dialogs.splice(dialogs.indexOf(dialog), 1)
      return true
    }),
  )
  const [replacedHook, hook] = [vi.fn(), vi.fn()]
  useImageViewerStore.getState().open({ url: 'a.png', index: 0 }, { hasMore: true })
  setImageViewerCloseHook(replacedHook)
  setImageViewerCloseHook(hook)
  useSidebarStore.getState().open()

  expect(closeTopOverlay()).toBe(true)
  expect(dialogs).toEqual(['old'])
  closeTopOverlay()
  expect([dialogs.length, isImageViewerOpen()]).toEqual([0, true])
  expect(closeTopOverlay()).toBe(true)
  expect([isImageViewerOpen(), useSidebarStore.getState().isOpen]).toEqual([false, false])
  expect(closeTopOverlay()).toBe(false)

  // A late update must not reopen a closed viewer, and closing it again must not call the hook a
  // second time. Only the hook that was set last is called.
  useImageViewerStore.getState().setState({ index: 1 })
  expect(useImageViewerStore.getState()).toMatchObject({ state: undefined, hasMore: false })
  useImageViewerStore.getState().close()
  expect([replacedHook.mock.calls.length, hook.mock.calls.length]).toEqual([0, 1])
  leave.forEach((unregister) => unregister())
})

test('offline, going back to a page from before a reload opens the parent page instead', () => {
  const navigation = {
    canGoBack: true,
    back: vi.fn(() => ({})),
    currentEntry: { index: 1 },
    // `entry` is the page before the current one, as the index is 1. It is read at each call, so
    // the test can change it between calls.
    entries: () => [entry, {}],
  }
  const entry = { sameDocument: false }
  vi.stubGlobal('navigation', navigation)
  const link = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const leave = () => navigateBack(router, { pathname: '/diary-detail' })
  leave()
  expect(router.replace.mock.calls).toEqual([['/diaries']])
  // An entry of the same document can be shown without loading, so going back works offline. In
  // the third call the link is back, and loading the page is possible again. That makes two calls
  // of `navigation.back`.
  entry.sameDocument = true
  leave()
  entry.sameDocument = false
  link.mockReturnValue(true)
  leave()
  expect(navigation.back).toHaveBeenCalledTimes(2)
  link.mockRestore()
  vi.unstubAllGlobals()
})

// There is history to go back to, but the entry before is the permission page, so the parent page
// replaces the current one.
test('after connecting a fitness band, back does not ask for permission again', () => {
  const asked = { url: `${window.location.origin}/api/health/agree` }
  vi.stubGlobal('navigation', {
    canGoBack: true,
    back: vi.fn(),
    currentEntry: { index: 1 },
    entries: () => [asked, {}],
  })
  navigateBack(router, { pathname: '/health' })
  expect(router.replace.mock.calls).toEqual([['/profile']])
  vi.unstubAllGlobals()
})
