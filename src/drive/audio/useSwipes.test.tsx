import { fireEvent, render, screen } from '@testing-library/react'
import { useSwipes } from './useSwipes'

const onSeek = vi.fn()
const onSwitch = vi.fn()
const onPress = vi.fn()

function Page({ length = 3600, canSwitch = true }) {
  const { bodyRef, seek } = useSwipes({ length, position: 100, canSwitch, onSeek, onSwitch })
  return (
    <div ref={bodyRef} data-testid="page" data-to={seek?.to}>
      <button onClick={onPress}>播放</button>
    </div>
  )
}

type Point = readonly [x: number, y: number]

function swipe(...points: Point[]) {
  const page = screen.getByTestId('page')
  Object.defineProperty(page, 'clientWidth', { value: 300, configurable: true })
  const touch = ([x, y]: Point) => ({ clientX: 100 + x, clientY: 300 + y })
  fireEvent.touchStart(page, { touches: [touch([0, 0])] })
  for (const point of points) fireEvent.touchMove(page, { touches: [touch(point)] })
  fireEvent.touchEnd(page, { touches: [], changedTouches: [touch(points.at(-1)!)] })
}

beforeEach(() => {
  vi.clearAllMocks()
})

test.each<[string, Point[], (1 | -1)[], number[]]>([
  ['59 px up', [[0, -59]], [], []],
  ['61 px up', [[0, -30], [0, -61]], [1], []], // prettier-ignore
  ['61 px down', [[2, 61]], [-1], []],
  ['sideways by 40 px', [[40, 5]], [], [120]],
  ['sideways, then down', [[20, 0], [20, 90]], [], [110]], // prettier-ignore
  ['down, then sideways', [[0, 30], [90, 30]], [], []], // prettier-ignore
  ['hardly at all', [[9, 9]], [], []],
])('%s', (_, points, switches, seeks) => {
  render(<Page />)
  swipe(...points)
  expect([onSwitch.mock.calls.flat(), onSeek.mock.calls.flat()]).toEqual([switches, seeks])
})

test('one swipe crosses a short track; without a known length there is no seeking', () => {
  const { rerender } = render(<Page length={60} canSwitch={false} />)
  swipe([-300, 0])
  expect(onSeek).toHaveBeenLastCalledWith(40)
  rerender(<Page length={0} canSwitch={false} />)
  swipe([-300, 0])
  swipe([0, 200])
  expect([onSeek.mock.calls.length, onSwitch.mock.calls.length]).toEqual([1, 0])
})

test('a swipe that ends on a button does not click it; the next click works', () => {
  render(<Page />)
  swipe([40, 0])
  fireEvent.click(screen.getByText('播放'))
  expect(onPress).not.toHaveBeenCalled()
  fireEvent.click(screen.getByText('播放'))
  expect(onPress).toHaveBeenCalledOnce()
})
