import { act, render, screen } from '@testing-library/react'
import { CalendarDay } from './CalendarDay'

test('a calendar left open past midnight marks the new day', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 23, 59, 50) })
  const days = ['2026-03-05', '2026-03-06']
  render(days.map((day) => <CalendarDay key={day} day={day} isSelected={false} onSelect={() => undefined} />))
  const today = () => screen.getByRole('button', { current: 'date' }).getAttribute('aria-label')
  expect(today()).toBe('3月5日')
  act(() => void vi.advanceTimersByTime(20_000))
  expect(today()).toBe('3月6日')
  vi.useRealTimers()
})
