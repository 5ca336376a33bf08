/*
 * Holds the metrics and periods of the growth view and the pure functions that turn records into
 * chart geometry. Records pass through `withFocus`, `growthRowsOf`, `growthPoints` and
 * `placeGrowth` in this order. The sorting in `growthRowsOf` matters to the later steps, because
 * `placeGrowth` takes the first and last point as the ends of the time axis.
 */
import { addDays } from '@/core/text/calendarDays'
import type { WorkspaceSearchRecord } from '@/services/workspaceRecords'
import { localDateTimeIso } from '../data/dayRange'

export const GROWTH_METRICS = [
  { key: 'weight', label: '体重', unit: 'kg' },
  { key: 'height', label: '身长', unit: 'cm' },
  { key: 'head', label: '头围', unit: 'cm' },
] as const

export type GrowthMetric = (typeof GROWTH_METRICS)[number]

export const GROWTH_PERIODS = [
  { value: '30d', label: '近 30 天' },
  { value: '90d', label: '近 90 天' },
  { value: '180d', label: '近 180 天' },
  { value: 'all', label: '全部' },
] as const

const ROWS_LIMIT = 240

/**
 * An unknown key falls back to the weight, so callers always get a metric.
 */
export const metricOf = (key: string): GrowthMetric =>
  GROWTH_METRICS.find((metric) => metric.key === key) ?? GROWTH_METRICS[0]

export const isGrowthValue = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0

export const growthBabyName = ({ values }: WorkspaceSearchRecord): string =>
  typeof values.baby === 'string' ? values.baby.trim() : ''

/** The start of a period whose last day is today. */
function growthPeriodStart(period: string, today: string): number {
  // Today counts as one of the days, so 30 days go back by 29. `all` parses to NaN, which isn't
  // greater than 0, and therefore has no start.
  const days = Number.parseInt(period, 10)
  return days > 0 ? Date.parse(localDateTimeIso(addDays(today, 1 - days), '00:00')) : -Infinity
}

/** If the record that the user opened isn't among the loaded ones, adds it. */
export function withFocus(rows: WorkspaceSearchRecord[], focus?: WorkspaceSearchRecord): WorkspaceSearchRecord[] {
  if (!focus || rows.some(({ id }) => id === focus.id)) return rows
  // Dropping the last row keeps the total within the limit. The result isn't in order of time
  // until `growthRowsOf` sorts it.
  return [focus, ...rows.slice(0, ROWS_LIMIT - 1)]
}

interface Wanted {
  baby: string
  period: string
  today: string
}

/** The measurements of one child in a period, oldest first. */
export const growthRowsOf = (rows: readonly WorkspaceSearchRecord[], { baby, period, today }: Wanted) =>
  rows
    .filter((row) => growthBabyName(row) === baby && Date.parse(row.occurredAt) >= growthPeriodStart(period, today))
    .sort((a, b) => a.occurredAt.localeCompare(b.occurredAt))

export interface GrowthPoint {
  id: string
  time: number
  value: number
}

export const growthPoints = (rows: readonly WorkspaceSearchRecord[], { key }: GrowthMetric): GrowthPoint[] =>
  rows.flatMap(({ id, occurredAt, values }) => {
    const value = values[key]
    return isGrowthValue(value) ? [{ id, time: Date.parse(occurredAt), value }] : []
  })

export interface GrowthGeometry {
  places: { x: number; y: number }[]
  /** Horizontal grid lines, each with the value it marks. */
  grid: { y: number; value: number }[]
}

/** Places the points in a box of 416 × 184. */
export function placeGrowth(points: readonly GrowthPoint[]): GrowthGeometry {
  // Needs at least one point. The lowest value is placed at y 150 and the highest at 18: with
  // values from 4 to 8, a 5 is a quarter of the way up, at 117. Equal times or equal values would
  // divide by zero, so they are centered at x 217 or y 84.
  const values = points.map(({ value }) => value)
  const low = Math.min(...values)
  const span = Math.max(...values) - low
  const [first, last] = [points[0]!.time, points.at(-1)!.time]
  return {
    places: points.map(({ time, value }) => ({
      x: first === last ? 217 : 48 + ((time - first) / (last - first)) * 338,
      y: span === 0 ? 84 : 150 - ((value - low) / span) * 132,
    })),
    grid: (span === 0 ? [0.5] : [0, 0.5, 1]).map((part) => ({ y: 150 - 132 * part, value: low + span * part })),
  }
}

export const growthNumber = (value: number): string => value.toLocaleString(undefined, { maximumFractionDigits: 2 })
