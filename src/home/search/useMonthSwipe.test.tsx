import { fireEvent, render, screen } from '@testing-library/react'
import { useMonthSwipe } from './useMonthSwipe'

function Calendar({ onTurn }: { onTurn: (step: -1 | 1) => void }) {
  const { handlers, strip } = useMonthSwipe(onTurn)
  return (
    <div {...handlers}>
      <p {...strip}>month</p>
    </div>
  )
}

test('a swipe turns the month also after a short one whose way back was never told to end', () => {
  const onTurn = vi.fn()
  render(<Calendar onTurn={onTurn} />)
  const strip = screen.getByText('month')
  const swipe = (dx: number) => {
    const at = (clientX: number) => [{ clientX, clientY: 0 }]
    fireEvent.touchStart(strip, { touches: at(200) })
    fireEvent.touchMove(strip, { touches: at(200 + dx) })
    fireEvent.touchEnd(strip, { changedTouches: at(200 + dx) })
  }
  swipe(-28)
  swipe(-60)
  fireEvent.transitionEnd(strip)
  expect(onTurn.mock.calls).toEqual([[1]])
})
