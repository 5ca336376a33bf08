import { todoRedirect } from './todoRedirect'

test.each([
  ['?tab=system&mode=calendar', '/todos?mode=calendar'],
  ['?tab=system', '/todos'],
  ['?tab=scheduled&x=1', '/goals?x=1&seg=tasks&taskview=scheduled'],
  ['?mode=list', undefined],
])('%s leads to %s', (search, path) => {
  expect(todoRedirect(search, { hasSystem: false })).toBe(path)
})
