import { render, screen } from '@testing-library/react'
import { createPortal } from 'react-dom'
import { BottomSheet } from './BottomSheet'
import { getPortalRoot } from './portalRoot'

test('a container is created once, and again if it was removed from the page', () => {
  const root = getPortalRoot('menu')
  expect(getPortalRoot('menu')).toBe(root)
  root.remove()
  expect(getPortalRoot('menu')).not.toBe(root)
  expect(document.querySelectorAll('[data-portal-root=menu]')).toHaveLength(1)
})

test('a dialog hides from screen readers what was there before it, and not what opens above it in the same container', () => {
  const place = (name: string) => createPortal(<button>{name}</button>, getPortalRoot('viewer'))
  render(place('before'))
  render(<BottomSheet open onClose={() => undefined} title="相册" />)
  render(place('above'))
  expect(screen.queryByRole('button', { name: 'before' })).toBeNull()
  expect(screen.getByRole('button', { name: 'above' })).toBeTruthy()
})
