import { act, createEvent, fireEvent, render, screen } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { useDragToClose } from './useDragToClose'

const onClose = vi.fn()

function Panel({ variant }: { variant?: 'bottom' | 'center' }) {
  const { sheetRef, translateY, overlayOpacity } = useDragToClose({ onClose, variant })
  return (
    <div ref={sheetRef} data-testid="surface" data-offset={translateY} data-opacity={overlayOpacity}>
      <p data-dialog-body="">card</p>
      <div data-testid="list" style={{ overflowY: 'auto' }}>
        <p>row</p>
      </div>
    </div>
  )
}

const surface = () => screen.getByTestId('surface')
const offset = () => Number(surface().dataset.offset)

type Point = readonly [x: number, y: number]

/** Moves a finger over `points`, which are relative to its start, and lifts it after `duration` ms. */
function pull(target: Element, points: readonly Point[], duration = 1_000) {
  const touch = ([x, y]: Point) => ({ touches: [{ clientX: 100 + x, clientY: 100 + y }] })
  fireAt(0, createEvent.touchStart(target, touch([0, 0])))
  const isTaken = points.map((point) => !fireEvent.touchMove(target, touch(point)))
  fireAt(duration, createEvent.touchEnd(target, { touches: [] }))
  return { isTaken }

  function fireAt(time: number, event: Event) {
    Object.defineProperty(event, 'timeStamp', { value: time })
    fireEvent(target, event)
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  onClose.mockReset()
  return () => vi.useRealTimers()
})

it.each([
  ['120 px, slowly', [[0, 120]], 1_000, false],
  ['121 px, slowly', [[0, 121]], 1_000, true],
  ['60 px in 100 ms', [[0, 60]], 100, true],
  ['60 px in 200 ms', [[0, 60]], 200, false],
  ['down and up again', [[0, 200], [0, 20]], 1_000, false], // prettier-ignore
  ['sideways first', [[10, 0], [10, 200]], 1_000, false], // prettier-ignore
  ['up first', [[0, -10], [0, 200]], 1_000, false], // prettier-ignore
  ['less than a drag', [[0, 7]], 1, false],
] as const)('%s', (_, points, duration, closes) => {
  render(<Panel />)
  pull(surface(), points, duration)
  expect(onClose).toHaveBeenCalledTimes(closes ? 1 : 0)
  if (!closes) expect(offset()).toBe(0)
})

it('follows the finger without scrolling the page, and fades the backdrop', () => {
  render(<Panel />)
  vi.spyOn(surface(), 'clientHeight', 'get').mockReturnValue(400)
  fireEvent.touchStart(surface(), { touches: [{ clientX: 0, clientY: 0 }] })
  expect(fireEvent.touchMove(surface(), { touches: [{ clientX: 0, clientY: 100 }] })).toBe(false)
  expect(surface().dataset).toMatchObject({ offset: '100', opacity: '0.875' })
  fireEvent.touchMove(surface(), { touches: [{ clientX: 0, clientY: 900 }] })
  expect(surface().dataset.opacity).toBe('0.5')
  fireEvent.touchCancel(surface())
  expect(surface().dataset).toMatchObject({ offset: '0', opacity: '1' })
  expect(onClose).not.toHaveBeenCalled()
})

it('a list scrolls back to its top before the panel moves, and a wheel picker always scrolls', () => {
  render(<Panel />)
  const list = screen.getByTestId('list')
  vi.spyOn(list, 'scrollHeight', 'get').mockReturnValue(900)
  vi.spyOn(list, 'clientHeight', 'get').mockReturnValue(300)
  list.scrollTop = 50
  expect(pull(screen.getByText('row'), [[0, 200]]).isTaken).toEqual([false])
  expect(onClose).not.toHaveBeenCalled()
  list.scrollTop = 0
  list.style.setProperty('scroll-snap-type', 'y mandatory')
  expect(pull(screen.getByText('row'), [[0, 200]]).isTaken).toEqual([false])
  list.style.removeProperty('scroll-snap-type')
  expect(pull(screen.getByText('row'), [[0, 200]]).isTaken).toEqual([true])
  expect(onClose).toHaveBeenCalledOnce()
})

it('a centred dialog is dragged by its backdrop, not by the dialog itself', () => {
  render(<Panel variant="center" />)
  pull(screen.getByText('card'), [[0, 200]])
  expect(onClose).not.toHaveBeenCalled()
  pull(surface(), [[0, 200]])
  expect(onClose).toHaveBeenCalledOnce()
})

it('an overlay with text in its editor can only be dragged by its grip', () => {
  render(<Panel />)
  surface().insertAdjacentHTML('beforeend', '<p contenteditable="true">早</p><i data-sheet-grip>grip</i>')
  pull(screen.getByText('早'), [[0, 200]])
  expect(onClose).not.toHaveBeenCalled()
  pull(screen.getByText('grip'), [[0, 200]])
  expect(onClose).toHaveBeenCalledOnce()
})

it('an overlay with only a placeholder in its editor can be dragged anywhere', () => {
  render(<Panel />)
  surface().insertAdjacentHTML('beforeend', '<p contenteditable="true"><i class="cm-placeholder">hint</i></p>')
  pull(screen.getByText('hint'), [[0, 200]])
  expect(onClose).toHaveBeenCalledOnce()
})

it('moves back if the caller keeps it open', () => {
  render(<Panel />)
  pull(surface(), [[0, 200]])
  expect(offset()).toBe(200)
  act(() => void vi.advanceTimersByTime(1_000))
  expect(offset()).toBe(0)
})

it('moves back when a second finger interrupts the drag', () => {
  render(<Panel />)
  const at = (y: number) => ({ touches: [{ clientX: 0, clientY: y }] })
  fireEvent.touchStart(surface(), at(0))
  fireEvent.touchMove(surface(), at(50))
  expect(offset()).toBe(50)
  fireEvent.touchStart(surface(), at(50))
  fireEvent.touchEnd(surface(), { touches: [] })
  expect(offset()).toBe(0)
})
