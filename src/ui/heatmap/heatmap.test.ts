import { buildHeatmapLayout } from './heatmapLayout'
import { computeHeatmapScale, heatmapLevel } from './heatmapScale'

const days = (counts: number[]) => Object.fromEntries(counts.map((count, day) => [`day ${day}`, count]))

test.each([
  [
    [1, 1, 2, 3, 5, 8, 13, 21, 34, 55],
    [1, 3, 8, 21],
    [1, 1, 2, 2, 3, 3, 4, 4, 4, 4],
  ],
  [
    [1, 1, 1],
    [1, 1, 1, 1],
    [1, 1, 1],
  ],
  [
    [3, 3],
    [1, 2, 2, 3],
    [4, 4],
  ],
  [[5], [1, 3, 4, 5], [4]],
  [
    [1, 10],
    [1, 2, 10, 10],
    [1, 3],
  ],
  [
    [2, 2, 2, 2, 9, 0],
    [2, 3, 4, 5],
    [1, 1, 1, 1, 4, 0],
  ],
  [
    [0, Number.NaN],
    [0, 0, 0, 0],
    [0, 0],
  ],
])('days with %j records have the thresholds %j', (counts, thresholds, levels) => {
  const scale = computeHeatmapScale(days(counts))
  expect(scale.thresholds).toEqual(thresholds)
  expect(counts.map((count) => heatmapLevel(count, scale))).toEqual(levels)
})

test('weeks run from a Monday through today, and only days on show set the levels', () => {
  const now = new Date(2026, 2, 11, 0, 30) // a Wednesday
  const data = { '2026-03-10': 2, '2025-01-01': 500 }
  const { weeks, monthLabels, scale } = buildHeatmapLayout({ data, days: 120, cellSize: 9, now })
  expect([weeks[0]![0]!.dateStr, weeks[0]!.length]).toEqual(['2025-11-10', 7])
  expect(weeks[weeks.length - 1]!.map(({ dateStr, count }) => [dateStr, count])).toEqual([
    ['2026-03-09', 0],
    ['2026-03-10', 2],
    ['2026-03-11', 0],
  ])
  expect(monthLabels.map(({ label }) => label)).toEqual(['12月', '1月', '2月', '3月'])
  expect(scale.max).toBe(2)
})

test('squares fill their container within bounds', () => {
  const sizeIn = (containerWidth: number) =>
    buildHeatmapLayout({
      data: {},
      days: 120,
      cellSize: 9,
      fill: true,
      containerWidth,
      now: new Date(2026, 2, 11),
    }).cellSize
  expect([sizeIn(400), sizeIn(200), sizeIn(2000), sizeIn(0)]).toEqual([17, 10, 24, 9])
})
