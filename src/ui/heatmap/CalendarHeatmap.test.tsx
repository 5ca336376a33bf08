import { act, fireEvent, render, screen } from '@testing-library/react'
import { CalendarHeatmap } from './CalendarHeatmap'

test('the calendar is one Tab stop, in which arrow keys lead from day to day', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 11, 12) })
  render(<CalendarHeatmap data={{ '2026-03-10': 2 }} days={20} onDateClick={vi.fn()} />)
  const stops = () => screen.getAllByRole('button').filter(({ tabIndex }) => tabIndex === 0)
  const today = screen.getByLabelText(/^2026-03-11/)
  expect(stops()).toEqual([today])
  act(() => today.focus())
  const visited = ['ArrowUp', 'ArrowLeft', 'ArrowRight', 'End', 'ArrowDown', 'Home'].map((key) => {
    act(() => void fireEvent.keyDown(document.activeElement!, { key }))
    return (document.activeElement as HTMLElement).dataset.date!.slice(5)
  })
  expect(visited).toEqual(['03-10', '03-03', '03-10', '03-11', '03-11', '02-16'])
  expect(stops()).toEqual([document.activeElement])
  vi.useRealTimers()
})
