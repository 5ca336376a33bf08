import { goalTime, isPaused, progressOf } from './goalNumbers'

const january = { createdDate: '2024-01-01', targetDate: '2024-01-31' }

test.each([
  ['half-way', january, '2024-01-16', { daysLeft: 16, totalDays: 31, timeProgress: 50 }],
  ['on the last day', january, '2024-01-31', { daysLeft: 1, totalDays: 31, timeProgress: 100 }],
  ['afterwards', january, '2024-02-20', { daysLeft: 0, totalDays: 31, timeProgress: 100 }],
  [
    'over a change to daylight saving time',
    { createdDate: '2024-03-30', targetDate: '2024-04-01' },
    '2024-03-31',
    { daysLeft: 2, totalDays: 3, timeProgress: 50 },
  ],
  [
    'ending before it begins',
    { createdDate: '2024-01-31', targetDate: '2024-01-01' },
    '2024-01-01',
    { daysLeft: 1, totalDays: 1, timeProgress: 100 },
  ],
  [
    'without an end',
    { createdDate: '2024-01-01', targetDate: null, daysLeft: 7, totalDays: 9 },
    '2024-01-16',
    { daysLeft: 7, totalDays: 9, timeProgress: 0 },
  ],
])('the time of a goal %s', (_, goal, today, expected) => {
  expect(goalTime(goal, today)).toEqual(expected)
})

test('a goal without key results has a progress of 0; a completed one is not paused', () => {
  expect([progressOf([]), progressOf([{ completed: true }, { completed: false }, { completed: false }])]).toEqual([
    0, 33,
  ])
  expect(isPaused({ isActive: false, completedDate: null })).toBe(true)
  expect(isPaused({ isActive: false, completedDate: '2024-01-31' })).toBe(false)
})
