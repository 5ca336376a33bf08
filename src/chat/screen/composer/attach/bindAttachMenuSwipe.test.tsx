import { bindAttachMenuSwipe } from './bindAttachMenuSwipe'

/** Swipes on the composer's row. `path` has the time in milliseconds and the distance from the start in pixels. */
function swipe(isOpen: boolean, path: [time: number, down: number, right?: number][]) {
  document.body.innerHTML = '<div><div data-chat-dock-input><textarea></textarea><button></button></div></div>'
  const panel = document.body.firstElementChild as HTMLElement
  const target = { isOpen: () => isOpen, begin: vi.fn(() => 100), show: vi.fn(), settle: vi.fn<(to: 0 | 1) => void>() }
  const pressed = vi.fn()
  const release = bindAttachMenuSwipe(panel, target)
  const button = panel.querySelector('button')!
  button.addEventListener('click', pressed)
  const fire = (type: string, timeStamp: number, from: Element, touches: object[] = []) => {
    const event = new Event(type, { bubbles: true, cancelable: true })
    Object.defineProperties(event, { timeStamp: { value: timeStamp }, touches: { value: touches } })
    from.dispatchEvent(event)
  }
  const field = panel.querySelector('textarea')!
  fire('touchstart', 0, field, [{ clientX: 0, clientY: 0 }])
  for (const [time, down, right = 0] of path) fire('touchmove', time, field, [{ clientX: right, clientY: down }])
  const end = path[path.length - 1]![0] + 10
  fire('touchend', end, field)
  fire('click', end + 20, button)
  release()
  return { settled: target.settle.mock.calls.flat(), wasPressed: pressed.mock.calls.length > 0 }
}

test.each([
  [
    'a slow pull that ends before half the way closes the menu again',
    false,
    [
      [100, -20],
      [400, -49],
    ],
    [0],
  ],
  [
    'a slow pull beyond half the way opens the menu',
    false,
    [
      [100, -20],
      [400, -51],
    ],
    [1],
  ],
  [
    'a fast pull opens the menu before half the way',
    false,
    [
      [100, -13],
      [110, -20],
    ],
    [1],
  ],
  [
    'a swipe down closes an open menu',
    true,
    [
      [100, 20],
      [400, 60],
    ],
    [0],
  ],
  [
    'a swipe down that turns back leaves the menu open',
    true,
    [
      [100, 20],
      [400, 30],
    ],
    [1],
  ],
  [
    'a horizontal swipe is ignored',
    false,
    [
      [100, -14, 30],
      [200, -90, 40],
    ],
    [],
  ],
  [
    'a swipe up is ignored if it began downwards',
    false,
    [
      [100, 20],
      [200, -90],
    ],
    [],
  ],
] as const)('%s', (_, isOpen, path, settled) => {
  const outcome = swipe(
    isOpen,
    path.map(([time, down, right]) => [time, down, right]),
  )
  // After a swipe that moved the menu, the click of the same finger is suppressed.
  expect(outcome).toEqual({ settled, wasPressed: settled.length === 0 })
})
