/*
 * Renders `FinanceCard` with the clock set to the evening of 12 March 2026, and checks the day
 * text and the signed amount for an expense of the day before and an income of an earlier year.
 */
import { render, screen } from '@testing-library/react'
import { FinanceCard } from './FinanceCard'

test.each([
  [{ amount: 48.5, financeType: 'expense', date: '2026-03-11T08:00' }, '昨天 · 12:26', '−¥48.50'],
  [{ amount: 1234.5, financeType: 'income', date: '2025-12-30' }, '2025年12月30日 · 12:26', '+¥1,234.50'],
])('%o', (fields, day, sum) => {
  vi.setSystemTime(new Date(2026, 2, 12, 21))
  render(<FinanceCard card={{ type: 'finance', id: 'f', category: '餐饮', time: '12:26', ...fields } as never} />)
  expect(screen.getByText(day)).toBeTruthy()
  expect(screen.getByRole('button').textContent).toContain(sum)
  vi.useRealTimers()
})
