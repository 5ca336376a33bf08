import { toLocalDateKey } from '@/core/text/dateTexts'
import { recordDate } from '../records/recordTexts'
import type { DatasetRecords } from './useDatasetRecords'

interface TrendPoint {
  id: string
  value: number
  time: number
  day: string
}

const MAX_POINTS = 20

export function trendPoints({
  rows,
  numberField,
  dateField,
}: Pick<DatasetRecords, 'rows' | 'numberField' | 'dateField'>) {
  if (!numberField) return []
  return rows
    .flatMap((row): TrendPoint[] => {
      const value = row.values[numberField.id]
      if (typeof value !== 'number' || !Number.isFinite(value)) return []
      const date = recordDate(row, dateField)
      return [{ id: row.id, value, time: date.getTime(), day: toLocalDateKey(date) }]
    })
    .sort((a, b) => a.time - b.time)
    .slice(-MAX_POINTS)
}

/** Places the points in a box of 320 × 120. */
export function placeTrend(points: readonly TrendPoint[]) {
  const values = points.map(({ value }) => value)
  const [min, max] = [Math.min(...values), Math.max(...values)]
  const span = max - min || Math.abs(max) || 1
  return {
    min,
    max,
    places: points.map(({ value }, at) => ({
      x: 10 + (at * 300) / (points.length - 1),
      y: 14 + (1 - (value - min) / span) * 88,
    })),
  }
}
