import { render } from '@testing-library/react'
import { SystemRouteGuard } from './SystemRouteGuard'

test('a build without the growth system redirects its links to the star map', () => {
  history.pushState(null, '', '/system/settings')
  const entries = history.length
  const { container } = render(<SystemRouteGuard>Growth</SystemRouteGuard>)
  expect(container.textContent).toBe('')
  expect([location.pathname, history.length]).toEqual(['/profile/graph', entries])
})
