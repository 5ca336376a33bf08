/*
 * Checks the health texts at the values where rounding changes the unit or carries over, and the
 * heart rate line at its limits for the number of points.
 */
import { dayLabel, distanceText, minutesText, paceText } from './healthTexts'
import { heartRateLine } from './heartRateLine'

test.each([
  [minutesText, 3720 / 60, '1 小时 2 分'],
  [minutesText, 7199 / 60, '2 小时 0 分'],
  [minutesText, 59.4, '59 分钟'],
  [distanceText, 999, '999 m'],
  [distanceText, 1500, '1.50 km'],
  [paceText, 330, `5'30"`],
  [paceText, 359.7, `6'00"`],
])('%o of %f is %s', (write, value, text) => expect(write(value)).toBe(text))

test('the label of a day does not depend on the time zone', () => expect(dayLabel('2026-03-06')).toBe('3/6'))

/**
 * One sample per minute from midnight UTC, with values that run from 60 to 109 and then start
 * again.
 */
const samples = (count: number) =>
  Array.from({ length: count }, (_, at) => ({
    timestamp: new Date(Date.UTC(2026, 2, 6) + at * 60_000).toISOString(),
    value: 60 + (at % 50),
  }))

test('five hundred heart rate samples are drawn as at most 72 points across the full width, and a single one is not drawn', () => {
  const { points } = heartRateLine(samples(500))!
  expect(points).toHaveLength(72)
  expect([points[0]!.split(',')[0], points.at(-1)!.split(',')[0]]).toEqual(['0.0', '300.0'])
  // 72 samples are still drawn without averaging, so the extremes are the raw 60 and 109.
  expect(heartRateLine(samples(72))).toMatchObject({ least: 60, most: 109 })
  expect(heartRateLine(samples(1))).toBeUndefined()
})
