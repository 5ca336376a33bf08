/*
 * Turns heart rate samples into "x,y" points for a box of 300 by 80. Samples are first reduced to
 * at most 72 averages over equal spans of time, then spaced evenly by index. The samples must be
 * in time order, because the first and last give the time range.
 */
import type { HealthOverview } from '@/services/HealthApi'

type Sample = HealthOverview['heartRateSamples'][number]
interface Point {
  time: number
  value: number
}

export const BOX = { width: 300, height: 80 }
const MAX_POINTS = 72
const PADDING = 5

const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length

/** Averages neighbouring samples if there are too many to draw. */
function averageSamples(samples: readonly Sample[]): Point[] {
  const points = samples.map(({ timestamp, value }) => ({ time: Date.parse(timestamp), value }))
  if (points.length <= MAX_POINTS) return points
  const first = points[0]!.time
  // At least 1 ms, as samples with one shared time would otherwise divide by zero.
  const width = Math.max((points.at(-1)!.time - first) / MAX_POINTS, 1)
  // Spans without samples stay holes and are filtered out below, so there can be fewer than 72
  // points.
  const groups: Point[][] = []
  for (const point of points)
    (groups[Math.min(Math.floor((point.time - first) / width), MAX_POINTS - 1)] ??= []).push(point)
  return groups.filter(Boolean).map((group) => ({
    time: mean(group.map(({ time }) => time)),
    value: Math.round(mean(group.map(({ value }) => value))),
  }))
}

/** The heart rate as a line. Undefined if there are fewer than two points. */
export function heartRateLine(samples: readonly Sample[]) {
  const values = averageSamples(samples).map(({ value }) => value)
  if (values.length < 2) return undefined
  // The extremes are those of the averaged values, not of the raw samples.
  const [least, most] = [Math.min(...values), Math.max(...values)]
  const floor = least - PADDING
  const span = Math.max(most + PADDING - floor, 1)
  const points = values.map((value, at) => {
    const x = (at / (values.length - 1)) * BOX.width
    // SVG-style y grows downwards, so higher rates get a smaller y. With values from 60 to 109,
    // `floor` is 55 and `span` 59: 60 lands at 69.1 and 109 at 10.9.
    const y = BOX.height - ((value - floor) / span) * (BOX.height - 2 * PADDING) - PADDING
    return `${x.toFixed(1)},${y.toFixed(1)}`
  })
  return { points, least, most }
}
