import { expect, it, vi } from 'vitest'
import { clampDay, dateWheelRange, dayFromToday, dayKey, readDay, readDayOrToday, wheelLists } from './dateWheelRange'

const clamped = (wanted: string, minDate?: string, maxDate?: string) =>
  dayKey(clampDay(readDay(wanted)!, dateWheelRange(minDate, maxDate)))

it.each([
  ['2023-12-01', '2024-01-15', '2024-03-10', '2024-03-01'],
  ['2023-06-20', '2024-01-15', '2024-03-10', '2024-03-10'],
  ['2024-01-02', '2024-01-15', '2024-03-10', '2024-01-15'],
  ['2024-01-02', '2024-03-10', '2024-01-15', '2024-01-15'],
  ['1850-05-05', undefined, undefined, '1900-05-05'],
])('%s between %s and %s becomes %s', (wanted, minDate, maxDate, expected) => {
  expect(clamped(wanted, minDate, maxDate)).toBe(expected)
})

it('keeps the last day when a month is too short', () => {
  const range = dateWheelRange('2023-01-01', '2024-12-31')
  expect(clampDay({ year: 2023, month: 2, day: 31 }, range).day).toBe(28)
  expect(clampDay({ year: 2024, month: 2, day: 31 }, range).day).toBe(29)
})

it('offers only what lies in the range', () => {
  const range = dateWheelRange('2024-01-15', '2024-03-10')
  const january = wheelLists(range, { year: 2024, month: 1, day: 15 })
  expect(january).toMatchObject({ year: [2024], month: [1, 2, 3] })
  expect(january.day[0]).toBe(15)
  expect(wheelLists(range, { year: 2024, month: 3, day: 1 }).day).toHaveLength(10)
})

it.each(['2024-02-30', '2023-02-29', '2024-13-01', '2024-1-1', '2024-01-01 ', 'tomorrow', ''])(
  '"%s" is no day',
  (text) => expect(readDay(text)).toBeUndefined(),
)

it('counts days across the end of a month, and reads an invalid date as today', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 31, 23, 30) })
  expect([-31, 0, 1].map((offset) => dayKey(dayFromToday(offset)))).toEqual(['2026-02-28', '2026-03-31', '2026-04-01'])
  expect(dayKey(readDayOrToday('2025-02-29'))).toBe('2026-03-31')
  expect(dayKey(dateWheelRange().max)).toBe('2036-12-31')
  vi.useRealTimers()
})
