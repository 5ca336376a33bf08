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

test('a swipe changes the month even if the short swipe before it has sent no transitionend event', () => {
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
