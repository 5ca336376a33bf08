import { act, renderHook } from '@testing-library/react'
import { createImeMotion } from './imeMotion'
import { useSoftKeyboardOpen } from './useSoftKeyboardOpen'

const root = document.documentElement
let height = 800
const resizeTo = (next: number) => {
  height = next
  act(() => void window.dispatchEvent(new Event('resize')))
}

beforeEach(() => {
  vi.useFakeTimers({
    shouldAdvanceTime: false,
    toFake: ['setTimeout', 'clearTimeout', 'requestAnimationFrame', 'cancelAnimationFrame', 'performance'],
  })
  height = 800
  vi.spyOn(window, 'innerHeight', 'get').mockImplementation(() => height)
  vi.spyOn(window.screen, 'height', 'get').mockReturnValue(824)
})
afterEach(() => vi.useRealTimers())

test.each([
  ['open only with a focused field', 'input', true, [false, true, true, false, false]],
  ['never open without a focused field', 'button', true, [false, false, false, false, false]],
  ['never open on a desktop, where only the window gets lower', 'input', false, [false, false, false, false, false]],
])('a browser detects the keyboard by the height of the window: %s', (_, tag, hasTouch, expected) => {
  vi.stubGlobal('matchMedia', (query: string) => ({
    matches: hasTouch || !query.includes('coarse'),
    addEventListener() {},
    removeEventListener() {},
  }))
  const field = document.body.appendChild(document.createElement(tag))
  field.focus()
  const { result } = renderHook(useSoftKeyboardOpen)
  const states = [710, 680, 710, 730, 710].map((next) => {
    resizeTo(next)
    return result.current
  })
  field.remove()
  expect(states).toEqual(expected)
})

describe('on Android the composer', () => {
  const closed = vi.fn()
  const offset = () => root.style.getPropertyValue('--chat-ime-offset')
  const isMoving = () => root.hasAttribute('data-chat-ime-motion')
  const start = () => {
    closed.mockClear()
    return createImeMotion(closed)
  }

  test('rises with the keyboard until the window itself has shrunk, and sinks once it has grown back', () => {
    const motion = start()
    motion.show(0)
    expect(isMoving()).toBe(false)
    motion.show(300)
    vi.advanceTimersByTime(250)
    // The reported 300 px include the system bar of 24 px below the window, so the composer moves by 276 px.
    expect([isMoving(), offset()]).toEqual([true, '276px'])
    resizeTo(510)
    expect([isMoving(), offset()]).toEqual([false, ''])

    motion.hide(false)
    expect(offset()).toBe('290px')
    resizeTo(800)
    motion.hide(true)
    expect(closed).not.toHaveBeenCalled()
    vi.advanceTimersByTime(250)
    expect([isMoving(), closed.mock.calls.length]).toEqual([false, 1])
    motion.dispose()
  })

  test('does not wait for ever for a window that never grows back', () => {
    const motion = start()
    motion.show(300)
    resizeTo(510)
    motion.hide(false)
    vi.advanceTimersByTime(799)
    expect([isMoving(), closed.mock.calls.length]).toEqual([true, 0])
    vi.advanceTimersByTime(1)
    expect([isMoving(), closed.mock.calls.length]).toEqual([false, 1])
    motion.dispose()
  })

  test('moves up again if the keyboard opens again while it is closing', () => {
    const motion = start()
    motion.show(300)
    resizeTo(510)
    motion.hide(false)
    motion.show(300)
    resizeTo(510)
    vi.advanceTimersByTime(2_000)
    expect([isMoving(), closed.mock.calls.length]).toEqual([false, 0])
    motion.dispose()
  })
})
