import { act, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { usePullDown } from './usePullDown'

function List({ onPull }: { onPull: () => void }) {
  const [container, setContainer] = useState<HTMLElement | null>(null)
  const { distance, phase } = usePullDown({ container, onPull, enabled: true })
  return (
    <div ref={setContainer} data-testid="list">
      {phase} {distance}
    </div>
  )
}

const pull = (dx: number, dy: number) => {
  const list = screen.getByTestId('list')
  const touch = (clientX: number, clientY: number) => ({ touches: [{ clientX, clientY }] })
  fireEvent.touchStart(list, touch(100, 100))
  fireEvent.touchMove(list, touch(100 + dx, 100 + dy))
  const pulled = list.textContent
  fireEvent.touchEnd(list, { touches: [] })
  return pulled
}

test('only a pull of 60 px at the top of the list triggers the action, and then it springs back', () => {
  vi.useFakeTimers()
  const onPull = vi.fn()
  render(<List onPull={onPull} />)
  const list = screen.getByTestId('list')
  expect(pull(0, 118)).toBe('pulling 59')
  expect(pull(130, 120)).toBe('rest 0')
  list.scrollTop = 1
  expect(pull(0, 300)).toBe('rest 0')
  list.scrollTop = 0
  expect(onPull).not.toHaveBeenCalled()

  expect(pull(0, 300)).toBe('pulling 110')
  expect(onPull).toHaveBeenCalledTimes(1)
  expect(list.textContent).toBe('triggering 110')
  act(() => void vi.advanceTimersByTime(320))
  expect(list.textContent).toBe('settling 0')
  act(() => void vi.advanceTimersByTime(320))
  expect(list.textContent).toBe('rest 0')
  vi.useRealTimers()
})
