import { expect, it, vi } from 'vitest'
import { ChatScroll } from './ChatScroll'

const VIEW = 600

it.each([
  ['follows the end when the list gets shorter and then longer, as at the end of a reply', { height: 2200, end: 1600 }],
  ['stays where the user has scrolled to, for example with the keyboard', { height: 2000, end: 1200 }],
])('%s', async (_, { height, end }) => {
  const list = Object.assign(document.createElement('div'), { scrollTop: 0 })
  Object.defineProperties(list, { scrollHeight: { value: 2000, writable: true }, clientHeight: { value: VIEW } })
  const scroll = new ChatScroll()
  scroll.attach(list)
  scroll.stickToBottom()
  await vi.waitFor(() => expect(list.scrollTop).toBe(2000 - VIEW))
  list.dispatchEvent(new Event('scroll'))
  // For a short time after `ChatScroll` has scrolled the list, it treats scroll events as its own, not as the user's.
  await new Promise((resolve) => setTimeout(resolve, 200))

  Object.assign(list, { scrollHeight: height, scrollTop: 1200 })
  list.dispatchEvent(new Event('scroll'))
  await new Promise(requestAnimationFrame)
  scroll.stickToBottom()
  await new Promise(requestAnimationFrame)
  expect(list.scrollTop).toBe(end)
})
