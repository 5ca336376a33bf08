import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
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

test('whatever was stored, every tab stands once and each page keeps a segment', () => {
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

test("the user's own pages follow their order, new ones come last, and one always shows", () => {
  const custom = { order: ['c', 'gone', 'a'], hidden: ['c'] }
  const layout = { ...DEFAULT_NAV_LAYOUT, secondary: { ...DEFAULT_NAV_LAYOUT.secondary, custom } }
  expect(orderNavItems(pages('a', 'b', 'c'), custom)).toEqual(pages('c', 'a', 'b'))
  expect(visibleCustomItems(pages('a', 'b', 'c'), layout)).toEqual(pages('a', 'b'))
  expect(visibleCustomItems(pages('c'), layout)).toEqual(pages('c'))
  expect(visibleCustomItems([], layout)).toEqual([])
})

test('the order follows the account, and a late answer undoes neither a choice nor another user', async () => {
  const server = createTestServer()
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => server.fetch(url, init))
  appLogger.enableConsoleLog = false
  const store = useNavLayoutStore.getState
  const first = () => store().layout.primary[0]
  apiClient.setToken((await server.signIn()).token)
  await store().setLayout({ primary: ['goals'] })

  forgetNavLayout()
  expect([first(), store().ready]).toEqual(['assistant', false])
  await refreshNavLayout()
  expect([first(), store().ready]).toEqual(['goals', true])

  const late = refreshNavLayout()
  await store().setLayout({ primary: ['star'] })
  await late
  expect(first()).toBe('star')
  const later = refreshNavLayout()
  forgetNavLayout()
  await later
  expect(first()).toBe('assistant')

  // The first of two choices is held up on its way.
  server.fail({ path: '/users/me/nav-layout', method: 'PATCH', delay: 100, times: 1 })
  const slow = store().setLayout({ primary: ['star'] })
  await new Promise((resolve) => setTimeout(resolve))
  await Promise.all([slow, store().setLayout({ primary: ['memory'] }), refreshNavLayout()])
  expect(first()).toBe('memory')
  forgetNavLayout()
  await refreshNavLayout()
  expect(first()).toBe('memory')
  forgetNavLayout()

  server.fail({ path: '/users/me/nav-layout', status: 500 })
  await refreshNavLayout()
  expect(store().ready).toBe(false)
  await expect(store().setLayout({ primary: ['memory'] })).rejects.toThrow()
  expect(first()).toBe('memory')
})
