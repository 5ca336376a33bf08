import { addDays, addMonths, dayName, monthGrid, weekOf } from './calendarDays'

test('a month later is the same day, or the last day of a shorter month', () => {
  expect(addMonths('2026-01-31', 1)).toBe('2026-02-28')
  expect(addMonths('2026-01-15', -1)).toBe('2025-12-15')
  expect(addDays('2026-03-01', -1)).toBe('2026-02-28')
})

test.each([
  ['2026-06-10', '2026-06-01'], // begins on a Monday
  ['2026-03-10', '2026-02-23'], // begins on a Sunday
])('the weeks of %s begin with %s', (day, first) => {
  const days = monthGrid(day)
  expect([days[0], days.length]).toEqual([first, 42])
})

test('a week begins on Monday, also on its Sunday', () => {
  expect(weekOf('2026-03-15')).toEqual(
    [9, 10, 11, 12, 13, 14, 15].map((day) => `2026-03-${String(day).padStart(2, '0')}`),
  )
})

test.each([
  ['2026-03-01', '今天'],
  ['2026-02-28', '昨天'],
  ['2026-01-05', '1月5日'],
  ['2025-12-31', '2025年12月31日'],
  ['', ''],
])('on 1 March 2026 %j is called %j', (day, name) => expect(dayName(day, '2026-03-01')).toBe(name))
