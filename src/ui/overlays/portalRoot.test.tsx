import { getPortalRoot } from './portalRoot'

test('a container is made once, and anew when the page lost it', () => {
  const root = getPortalRoot('menu')
  expect(getPortalRoot('menu')).toBe(root)
  root.remove()
  expect(getPortalRoot('menu')).not.toBe(root)
  expect(document.querySelectorAll('[data-portal-root=menu]')).toHaveLength(1)
})
