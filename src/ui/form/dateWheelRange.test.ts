import { clampDay, dateWheelRange, dayFromToday, dayKey, readDay, readDayOrToday, wheelLists } from './dateWheelRange'

const opensOn = (value: string, min?: string, max?: string) =>
  dayKey(clampDay(readDayOrToday(value), dateWheelRange(min, max)))

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 2, 12, 23, 30) }))
afterEach(() => void vi.useRealTimers())

test.each([
  ['2024-02-29', '2024-02-29'],
  ['2025-02-29', '2026-03-12'],
  ['2024-13-01', '2026-03-12'],
  ['2024-1-01', '2026-03-12'],
  ['明天', '2026-03-12'],
  ['', '2026-03-12'],
  ['1800-05-09', '1900-05-09'],
  ['2100-05-09', '2036-05-09'],
])('%s opens on %s', (value, day) => expect(opensOn(value)).toBe(day))

test('a day outside the bounds is brought in part by part', () => {
  const bounds = ['2024-01-15', '2024-03-10'] as const
  expect(opensOn('2023-12-01', ...bounds)).toBe('2024-03-01')
  expect(opensOn('2023-06-20', ...bounds)).toBe('2024-03-10')
  expect(opensOn('2023-12-01', bounds[1], bounds[0])).toBe('2024-03-01')
})

test('the wheels offer only days within the bounds that the calendar has', () => {
  const range = dateWheelRange('2024-01-15', '2024-03-10')
  const ends = (key: string) =>
    Object.values(wheelLists(range, readDay(key)!)).map((list) => [list[0], list[list.length - 1]])
  expect(ends('2024-01-20')).toEqual([
    [2024, 2024],
    [1, 3],
    [15, 31],
  ])
  expect(ends('2024-02-20')).toEqual([
    [2024, 2024],
    [1, 3],
    [1, 29],
  ])
  expect(ends('2024-03-05')).toEqual([
    [2024, 2024],
    [1, 3],
    [1, 10],
  ])
})

test('yesterday and tomorrow are days of this calendar, across months too', () => {
  expect([-1, 0, 1, 20].map((offset) => dayKey(dayFromToday(offset)))).toEqual([
    '2026-03-11',
    '2026-03-12',
    '2026-03-13',
    '2026-04-01',
  ])
})
