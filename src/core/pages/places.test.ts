import { appRouteTable } from './appRouteTable'
import { findAssistantPages, resolveAssistantPage } from './assistantPages'
import { getPageVisitLabel, listPageVisitKeys, resolvePageVisitRoute } from './pageVisitLabels'
import { windowTitle } from './windowTitle'

test.each([
  ['MCP', ['岚汐记 MCP', '自定义 MCP']],
  ['打开mcp', []],
  ['我的', ['我的']],
  ['我的主题', ['主题与排版']],
  ['项目任务', ['工作区']],
  ['先修改密码再清缓存', ['修改登录密码', '存储与缓存']],
  ['，。 ', []],
  ['日记'.repeat(61), []],
])('%s leads to %j', (question, labels) => {
  expect(findAssistantPages(question).map(({ label }) => label)).toEqual(labels)
})

test('an address finds its page with or without a slash at its end', () => {
  expect(resolveAssistantPage('/notes/?seg=diary')?.label).toBe('日记')
  expect(resolveAssistantPage('/goals?seg=todos&x=1')).toBeUndefined()
  expect(resolveAssistantPage('/')).toBeUndefined()
})

test.each([
  ['/notes/', undefined],
  ['/drive', undefined],
  ['/tasks', '/goals:tasks-cloud'],
  ['/pages/', '/pages'],
  ['/nowhere', undefined],
  ['/constructor', undefined],
])('a visit of %s counts as %s', (route, key) => {
  expect(resolvePageVisitRoute(route)).toBe(key)
})

test('every page has a name for its window', () => {
  const home = windowTitle('/')
  const isNamed = (route: string) => windowTitle(route) !== home
  // The home page has only the name of the app. The other routes redirect, or get the title of their plug-in.
  const others = ['/', '/chat', '/p/[plugin]/[[...slug]]', '/auth/wechat/callback', '/profile/security/wechat-callback']
  expect(Object.keys(appRouteTable).filter((route) => !isNamed(route) && !others.includes(route))).toEqual([])
})

test('visits of every page are counted under a name', () => {
  // These routes record their segments themselves, redirect to others, or are deliberately not counted.
  const others = [
    '/notes',
    '/goals',
    '/drive',
    '/custom',
    '/profile/graph',
    '/assistant-settings',
    '/project-conversation',
    '/chat',
    '/profile/plugins',
    '/p/[plugin]/[[...slug]]',
    '/agreement',
    '/privacy',
    '/membership/credits',
    '/login',
    '/bind-phone',
    '/auth/wechat/callback',
    '/profile/security/wechat-callback',
    '/private',
    '/share/message',
    '/workout/share',
  ]
  const isCounted = (route: string) => getPageVisitLabel(resolvePageVisitRoute(route) ?? '') !== undefined
  expect(Object.keys(appRouteTable).filter((route) => !isCounted(route) && !others.includes(route))).toEqual([])
  // A segment that also has a page of its own is listed only once.
  expect(listPageVisitKeys().filter((key) => resolvePageVisitRoute(key.split(':')[0]!)?.includes(':'))).toEqual([])
})
