import { act, render, screen } from '@testing-library/react'
import { useDragToClose } from './useDragToClose'

type Point = [x: number, y: number]

function touch(element: Element, type: string, [clientX, clientY]: Point, at: number): Event {
  const event = new Event(type, { bubbles: true, cancelable: true })
  Object.defineProperties(event, { touches: { value: [{ clientX, clientY }] }, timeStamp: { value: at } })
  act(() => void element.dispatchEvent(event))
  return event
}

/** Puts the finger down at 0, moves it, and lifts it after so many milliseconds. */
function pull(element: Element, path: Point[], took = 1_000) {
  touch(element, 'touchstart', [0, 0], 0)
  for (const point of path) touch(element, 'touchmove', point, 1)
  touch(element, 'touchend', path[path.length - 1]!, took)
}

const onClose = vi.fn()

function Panel({ variant }: { variant?: 'bottom' | 'center' }) {
  const { sheetRef, translateY, isDragging, overlayOpacity } = useDragToClose({ onClose, variant })
  return (
    <div ref={sheetRef} data-testid="surface">
      <output>{JSON.stringify([translateY, isDragging, overlayOpacity])}</output>
      <div data-dialog-body>
        <ul data-testid="list" style={{ overflowY: 'auto' }}>
          <li>行</li>
        </ul>
      </div>
    </div>
  )
}

function setUp(variant?: 'bottom' | 'center') {
  onClose.mockClear()
  render(<Panel variant={variant} />)
  const surface = screen.getByTestId('surface')
  Object.defineProperty(surface, 'clientHeight', { value: 400 })
  return { surface, list: screen.getByTestId('list'), state: () => screen.getByRole('status').textContent }
}

const AT_REST = '[0,false,1]'

test.each<[string, Point[], number, boolean]>([
  ['120 px, slowly', [[0, 120]], 1_000, false],
  ['121 px', [[0, 121]], 1_000, true],
  ['60 px in a tenth of a second', [[0, 60]], 100, true],
  ['60 px in twice that time', [[0, 60]], 200, false],
  [
    'sideways first, then far down',
    [
      [10, 2],
      [10, 300],
    ],
    1_000,
    false,
  ],
  [
    'up first',
    [
      [0, -10],
      [0, 300],
    ],
    1_000,
    false,
  ],
  [
    'down and back',
    [
      [0, 200],
      [0, 40],
    ],
    1_000,
    false,
  ],
])('%s', (_, path, took, closes) => {
  const { surface, state } = setUp()
  pull(surface, path, took)
  expect(onClose).toHaveBeenCalledTimes(closes ? 1 : 0)
  if (!closes) expect(state()).toBe(AT_REST)
})

test('the panel follows the finger, the surround brightens, and the page stands still', () => {
  const { surface, state } = setUp()
  touch(surface, 'touchstart', [0, 0], 0)
  expect(touch(surface, 'touchmove', [0, 7], 1).defaultPrevented).toBe(false)
  expect(touch(surface, 'touchmove', [0, 100], 2).defaultPrevented).toBe(true)
  expect(state()).toBe('[100,true,0.875]')
  touch(surface, 'touchcancel', [0, 100], 3)
  expect(state()).toBe(AT_REST)
})

test('a list that is scrolled down goes up first', () => {
  const { list } = setUp()
  Object.defineProperties(list, { scrollHeight: { value: 500 }, clientHeight: { value: 100 } })
  list.scrollTop = 30
  pull(list.firstElementChild!, [[0, 200]])
  expect(onClose).not.toHaveBeenCalled()
  list.scrollTop = 0
  pull(list.firstElementChild!, [[0, 200]])
  expect(onClose).toHaveBeenCalledTimes(1)
})

test('of a centred dialog only the surround can be pulled', () => {
  const { list, surface } = setUp('center')
  pull(list, [[0, 200]])
  expect(onClose).not.toHaveBeenCalled()
  pull(surface, [[0, 200]])
  expect(onClose).toHaveBeenCalledTimes(1)
})

test('nothing stays half pulled down: not after a second finger, not when the owner keeps it open', () => {
  vi.useFakeTimers()
  const { surface, state } = setUp()
  touch(surface, 'touchstart', [0, 0], 0)
  touch(surface, 'touchmove', [0, 50], 1)
  touch(surface, 'touchstart', [0, 50], 2)
  touch(surface, 'touchend', [0, 50], 3)
  expect(state()).toBe(AT_REST)

  pull(surface, [[0, 200]])
  expect(state()).toBe('[200,true,0.75]')
  act(() => void vi.advanceTimersByTime(1_000))
  expect(state()).toBe(AT_REST)
  vi.useRealTimers()
})
