import { actionSegmentHref, resolveActionSegment, resolveActionTaskView } from '../pages/actionHub'
import { isFullScreenRoute } from '../pages/fullScreenRoutes'
import { corsMediaSource, withCorsParam } from '../platform/corsMedia'
import { formatSmsPhoneInput, INTERNATIONAL_MOBILE, SMS_MOBILE } from '../text/phone'
import { chatHref, mapChatRoute, resolveLegacyRoute } from './chatLinks'
import { toInAppPath } from './inAppPath'

test.each([
  ['/login/', true],
  ['/auth/wechat', true],
  ['/auth/', false],
  ['/pages/list', false],
  ['/', false],
  [undefined, false],
])('%s fills the window: %s', (path, alone) => expect(isFullScreenRoute(path)).toBe(alone))

test('addresses of the action page, old ones included', () => {
  expect([actionSegmentHref('tasks'), actionSegmentHref('tasks', 'cloud'), actionSegmentHref('habits')]).toEqual([
    '/goals',
    '/goals?seg=tasks&taskview=cloud',
    '/goals?seg=habits',
  ])
  expect([resolveActionSegment('scheduled'), resolveActionSegment(null, 'goals')]).toEqual(['tasks', 'goals'])
  const queries = [{ taskview: 'once' }, { taskview: 'tasks', taskId: '1' }, { seg: 'scheduled' }, { taskId: '1' }, {}]
  expect(queries.map(resolveActionTaskView)).toEqual(['cloud', 'all', 'scheduled', 'scheduled', 'all'])
})

test('links to the main chat contain no session id', () => {
  expect(chatHref({ sessionId: 'chat', messageId: 'm1' })).toBe('/?messageId=m1')
  expect(chatHref({ sessionId: 'diary:7' })).toBe('/?sessionId=diary%3A7')
  expect(chatHref()).toBe('/')
})

test.each([
  ['/chat?sessionId=chat&q=1#end', '/?q=1#end'],
  ['/chat/', '/'],
  ['/chat?sessionId=goal%3A1', '/?sessionId=goal%3A1'],
  ['/chat-room', '/chat-room'],
  ['/todos', '/goals?seg=todos'],
  ['/todos/', '/todos/'],
  ['/scheduled-tasks', '/goals?seg=tasks&taskview=scheduled'],
])('the old address %s leads to %s', (path, target) => expect(resolveLegacyRoute(path)).toBe(target))

test('other paths are no chat addresses', () => expect(mapChatRoute('/todos')).toBe('/todos'))

test.each([
  [' /notes/?seg=diary#top ', '/notes/?seg=diary#top'],
  ['https://our.app/notes', '/notes'],
  ['https://other.app/notes', null],
  ['https://our.app//other.app/x', null],
  ['//other.app/x', null],
  ['/\\other.app/x', null],
  ['/\t/other.app/x', null],
  ['/.//other.app/x', null],
  ['javascript:alert(1)', null],
  ['goals', null],
  ['', null],
  [undefined, null],
])('%j is the page %j', (target, path) => {
  vi.stubGlobal('location', { origin: 'https://our.app' })
  expect(toInAppPath(target)).toBe(path)
})

test('only URLs of our media hosts get the parameter, before any fragment', () => {
  vi.stubEnv('VITE_CORS_MEDIA_HOSTS', '.store.example, .media.example')
  expect(corsMediaSource('https://a.store.example/x.mp4?Expires=1#t=2')).toEqual({
    src: 'https://a.store.example/x.mp4?Expires=1&vl-cors=1#t=2',
    crossOrigin: 'anonymous',
  })
  expect(withCorsParam('HTTPS://media.example/x.png')).toBe('HTTPS://media.example/x.png?vl-cors=1')
  expect(withCorsParam('https://media.example/x?vl-cors=1')).toBe('https://media.example/x?vl-cors=1')
  expect(['https://notmedia.example/x', '/x.png', 'https://['].map(withCorsParam)).toEqual([null, null, null])
  vi.unstubAllEnvs()
})

test.each([
  ['+86 138-0013-8000', true],
  ['(138) 0013 8000', true],
  ['12800138000', false],
  ['13800138000。', true],
  ['\u202d13800138000\u202c', true],
  ['+60 12 345 6789', true],
  ['+60 11 2345 6789', true],
  ['+6011234567', false],
  ['+44 7700 900123', true],
  ['+86', false],
])('%s can receive an SMS code: %s', (typed, valid) => expect(SMS_MOBILE.test(formatSmsPhoneInput(typed))).toBe(valid))

test('a mainland number with its country code is not valid', () =>
  expect(INTERNATIONAL_MOBILE.test('+8613800138000')).toBe(false))
