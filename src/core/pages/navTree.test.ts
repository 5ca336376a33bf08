import { isSystemRoute } from './featureFlags'
import { ALL_NAV_LEAVES, findNavBlock } from './navTree'
import { memorySegmentHref, resolveStarSegment } from './pageSegments'
import { isHomePath, isPrimaryTabPath, NAV_PRIMARY_TABS, orderPrimaryTabs } from './primaryTabs'

test('the tree has its leaves in order', () => {
  expect(NAV_PRIMARY_TABS.map(({ path }) => path)).toEqual(['/', '/notes', '/goals', '/profile/graph', '/custom'])
  expect(findNavBlock('goals')?.leaves.map(({ href }) => href)).toEqual([
    '/goals?seg=tasks',
    '/goals?seg=tasks&taskview=projects',
    '/goals?seg=todos',
    '/goals?seg=goals',
    '/goals?seg=habits',
    '/cloud-pc',
    '/project-conversation/new',
    '/workout',
    '/mindfulness',
  ])
  expect(findNavBlock('star')?.leaves).toHaveLength(3)
  const inSidebar = ALL_NAV_LEAVES.filter(({ sidebar }) => sidebar !== false).map(({ id }) => id)
  expect(inSidebar.join(' ')).toBe(
    'home groups connections timeline diary assets finance ai-memory tasks todos goals habits domain track insight workspace',
  )
})

test('segments and their addresses', () => {
  expect(memorySegmentHref('timeline')).toBe('/notes')
  expect(memorySegmentHref('timeline', { explicit: true })).toBe('/notes?seg=timeline')
  expect([
    resolveStarSegment('x', 'milestone'),
    resolveStarSegment('insight', 'track'),
    resolveStarSegment(null),
  ]).toEqual(['track', 'insight', 'domain'])
})

test('tabs match exact paths only, and follow the order that the user has set', () => {
  expect([isPrimaryTabPath('/notes/'), isPrimaryTabPath('/notes/stream'), isHomePath('')]).toEqual([true, false, true])
  expect(orderPrimaryTabs(['custom', 'star', 'custom', 'x']).map(({ key }) => key)).toEqual([
    'custom',
    'star',
    'assistant',
    'memory',
    'goals',
  ])
  expect([isSystemRoute('/system/settings'), isSystemRoute('/systems')]).toEqual([true, false])
})
