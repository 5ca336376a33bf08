import { appLogger } from '@/core/log/appLogger'
import type { NavBlockId } from '@/core/pages/navTree'
import { signInTo } from '@/core/session/testSession'
import { UsersApi } from '@/services/UsersApi'
import { createTestServer } from '../../../server/testServer'
import {
  DEFAULT_NAV_LAYOUT,
  forgetNavLayout,
  isDefaultNavLayout,
  normalizeNavLayout,
  orderNavItems,
  refreshNavLayout,
  secondaryNavLabel,
  useNavLayoutStore,
  visibleCustomItems,
  visibleSegments,
} from './navLayout'

const pages = (...ids: string[]) => ids.map((id) => ({ id }))

test('any stored value becomes a layout with every tab once, and with a visible segment on each page', () => {
  const layout = normalizeNavLayout({
    primary: ['star', 'star', 'calendar', 'memory'],
    secondary: {
      memory: { order: 'diary', hidden: ['diary', 'diary', 'assets', 'old'] },
      star: { order: ['track'], hidden: ['domain', 'track', 'insight'] },
      custom: { order: ['', 'a', 'a', 1, ...'bcdefghijk'.split('')], hidden: ['a', 'k'] },
    },
  })
  expect(layout.primary).toEqual(['star', 'memory', 'assistant', 'goals', 'custom'])
  expect(visibleSegments('memory', layout)).toEqual(['timeline', 'finance', 'ai-memory'])
  expect(layout.secondary.star).toEqual({ order: ['track', 'domain', 'insight'], hidden: ['domain', 'track'] })
  expect(layout.secondary.custom).toEqual({ order: 'abcdefgh'.split(''), hidden: ['a'] })
  expect(normalizeNavLayout('broken')).toEqual(DEFAULT_NAV_LAYOUT)
  expect([isDefaultNavLayout(null), isDefaultNavLayout(layout)]).toEqual([true, false])
  expect(secondaryNavLabel('goals', 'habits') + secondaryNavLabel('goals', 'new')).toBe('打卡new')
})

test("the user's own pages have the saved order, new ones come last, and one is always visible", () => {
  const custom = { order: ['c', 'gone', 'a'], hidden: ['c'] }
  const layout = { ...DEFAULT_NAV_LAYOUT, secondary: { ...DEFAULT_NAV_LAYOUT.secondary, custom } }
  expect(orderNavItems(pages('a', 'b', 'c'), custom)).toEqual(pages('c', 'a', 'b'))
  expect(visibleCustomItems(pages('a', 'b', 'c'), layout)).toEqual(pages('a', 'b'))
  expect(visibleCustomItems(pages('c'), layout)).toEqual(pages('c'))
  expect(visibleCustomItems([], layout)).toEqual([])
})

const first = () => useNavLayoutStore.getState().layout.primary[0]
const putFirst = (id: NavBlockId) =>
  useNavLayoutStore
    .getState()
    .change((layout) => ({ ...layout, primary: [id, ...layout.primary.filter((each) => each !== id)] }))

describe('with an account', () => {
  const server = createTestServer()
  beforeEach(async () => {
    appLogger.enableConsoleLog = false
    await signInTo(server)
    forgetNavLayout()
  })
  afterEach(() => server.dispose())

  test('the order is loaded from it, and a late response changes neither a newer choice nor the order of another user', async () => {
    await putFirst('goals')
    forgetNavLayout()
    expect([first(), useNavLayoutStore.getState().ready]).toEqual(['assistant', false])
    await refreshNavLayout()
    expect([first(), useNavLayoutStore.getState().ready]).toEqual(['goals', true])

    const late = refreshNavLayout()
    await putFirst('star')
    await late
    expect(first()).toBe('star')
    const later = refreshNavLayout()
    forgetNavLayout()
    await later
    expect(first()).toBe('assistant')
  })

  test('the next start uses the last known order, but the next user does not get it', async () => {
    const orderAtStart = async () => {
      vi.resetModules()
      return (await import('./navLayout')).useNavLayoutStore.getState().layout.primary[0]
    }
    await putFirst('goals')
    expect(await orderAtStart()).toBe('goals')
    forgetNavLayout()
    expect(await orderAtStart()).toBe('assistant')
  })

  test('an order that could not be loaded at the start is requested again automatically', async () => {
    await putFirst('goals')
    forgetNavLayout()
    server.fail({ path: '/users/me/nav-layout', drop: true, times: 1 })
    await refreshNavLayout()
    await vi.waitFor(() => expect(first()).toBe('goals'))
  })

  test('an order that another device or window has changed is shown when the user returns to the window', async () => {
    await refreshNavLayout()
    const { layout } = useNavLayoutStore.getState()
    await UsersApi.updateNavLayout({ ...layout, primary: ['goals'] })
    window.dispatchEvent(new Event('focus'))
    await vi.waitFor(() => expect(first()).toBe('goals'))
  })

  test('two changes are both saved, even if the request of the first one is delayed', async () => {
    server.fail({ path: '/users/me/nav-layout', method: 'PATCH', delay: 100, times: 1 })
    const slow = putFirst('star')
    await new Promise((resolve) => setTimeout(resolve))
    await Promise.all([slow, putFirst('memory'), refreshNavLayout()])
    forgetNavLayout()
    await refreshNavLayout()
    expect(useNavLayoutStore.getState().layout.primary.slice(0, 2)).toEqual(['memory', 'star'])
  })

  test.each([
    ['fails at the server', { method: 'PATCH', status: 500 }],
    ['gets no response', { drop: true }],
  ])('a change that %s is reported, and the order of the account is shown again', async (_, fault) => {
    await putFirst('goals')
    server.fail({ path: '/users/me/nav-layout', ...fault })
    await expect(putFirst('memory')).rejects.toThrow()
    await vi.waitFor(() => expect(first()).toBe('goals'))
  })

  test('a change is saved even if only its response is lost', async () => {
    server.fail({ path: '/users/me/nav-layout', method: 'PATCH', drop: true, applied: true, times: 1 })
    await putFirst('memory')
    expect(first()).toBe('memory')
  })
})
