import { renderHook } from '@testing-library/react'
import { useFieldAboveKeyboard } from './useFieldAboveKeyboard'

test.each([
  ['covered by the keyboard is scrolled into view', 700, 40, '', true],
  ['above the keyboard stays', 300, 40, '', false],
  ['higher than the visible area stays, because its middle may be far from the caret', 250, 1500, '', false],
  ['in the composer stays, because the composer moves by itself', 700, 40, 'data-chat-keyboard-dock', false],
])('a field %s', (_, top, height, dock, isMoved) => {
  const viewport = Object.assign(new EventTarget(), { height: 800, offsetTop: 0, scale: 1 })
  vi.stubGlobal('visualViewport', viewport)
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => (draw(), 0))
  document.body.innerHTML = `<div ${dock}><input /></div>`
  const field = document.querySelector('input')!
  field.getBoundingClientRect = () => new DOMRect(0, top, 100, height)
  const scroll = vi.fn()
  field.scrollIntoView = scroll
  renderHook(useFieldAboveKeyboard)
  field.focus()
  viewport.height = 450
  viewport.dispatchEvent(new Event('resize'))
  expect(scroll).toHaveBeenCalledTimes(isMoved ? 1 : 0)
  // The keyboard closes, and the page must not scroll again.
  viewport.height = 500
  viewport.dispatchEvent(new Event('resize'))
  expect(scroll).toHaveBeenCalledTimes(isMoved ? 1 : 0)
})
