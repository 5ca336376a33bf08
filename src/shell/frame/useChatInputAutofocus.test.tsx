import { renderHook } from '@testing-library/react'
import { isDesktopWeb } from '@/core/platform/platform'
import { useChatInputAutofocus } from './useChatInputAutofocus'

vi.mock('@/core/platform/platform', { spy: true })

const draw = (html: string) => (document.body.innerHTML = html)
const COMPOSER = '<div data-page="home"><textarea data-chat-input>你好</textarea></div>'
const focused = () => document.activeElement?.tagName
const open = (path: string) => renderHook(() => useChatInputAutofocus(path, true))

beforeEach(() => {
  vi.useFakeTimers({ shouldAdvanceTime: false })
  vi.mocked(isDesktopWeb).mockReturnValue(true)
})
afterEach(() => vi.useRealTimers())

test.each([
  [4_900, 'TEXTAREA'],
  [5_000, 'BODY'],
])('if the composer appears after %d ms, the focus is at %s', (delay, element) => {
  draw('')
  open('/')
  vi.advanceTimersByTime(delay)
  draw(COMPOSER)
  vi.advanceTimersByTime(100)
  expect(focused()).toBe(element)
})

test.each([
  ['a page without chat', '/goals', COMPOSER],
  ['an open dialog', '/', `${COMPOSER}<div role="dialog" data-state="open"></div>`],
  ['a composer out of sight', '/', `<div style="visibility: hidden">${COMPOSER}</div>`],
  ["another page's composer", '/notes', COMPOSER],
])('%s keeps the focus where it is', (_, path, html) => {
  draw(html)
  open(path)
  vi.advanceTimersByTime(6_000)
  expect(focused()).toBe('BODY')
})

test('a user who has already done something else is not interrupted', () => {
  draw('')
  open('/')
  window.dispatchEvent(new Event('keydown'))
  draw(COMPOSER)
  vi.advanceTimersByTime(1_000)
  expect(focused()).toBe('BODY')

  draw(`${COMPOSER}<input type="search" />`)
  document.querySelector('input')!.focus()
  open('/')
  expect(focused()).toBe('INPUT')

  vi.mocked(isDesktopWeb).mockReturnValue(false)
  draw(COMPOSER)
  open('/')
  expect(focused()).toBe('BODY')
})
