import { toLocalDateKey } from '@/core/text/dateTexts'
import { computeHeatmapScale, type DayCounts, type HeatmapScale } from './heatmapScale'

export interface HeatmapDay {
  date: Date
  dateStr: string
  count: number
}

export interface HeatmapLayout {
  /** Each week starts on a Monday; the last one ends today. */
  weeks: HeatmapDay[][]
  monthLabels: { label: string; weekIndex: number }[]
  dayLabels: readonly string[]
  cellSize: number
  scale: HeatmapScale
}

interface LayoutOptions {
  data: DayCounts
  days: number
  cellSize: number
  /** Makes the columns as wide as the container allows. */
  fill?: boolean
  containerWidth?: number
  now: Date
}

/** Between squares, in px. */
export const HEATMAP_CELL_GAP = 3

const DAY_LABELS = ['一', '', '三', '', '五', '', '日']
const MIN_CELL_SIZE = 10
const MAX_CELL_SIZE = 24
/** The space beside the day labels, in px. */
const MARGIN = 8

export const heatmapDateKey = (date: Date): string => toLocalDateKey(date)

export function buildHeatmapLayout(options: LayoutOptions): HeatmapLayout {
  const { data, days, cellSize, fill = false, containerWidth = 0, now } = options
  const weeks = buildWeeks(data, days, now)
  const shown = Object.fromEntries(weeks.flat().map(({ dateStr, count }) => [dateStr, count]))
  const fitting = Math.floor((containerWidth - MARGIN - HEATMAP_CELL_GAP * weeks.length) / (weeks.length + 1))
  return {
    weeks,
    monthLabels: labelMonths(weeks),
    dayLabels: DAY_LABELS,
    cellSize: fill && containerWidth > 0 ? Math.min(MAX_CELL_SIZE, Math.max(MIN_CELL_SIZE, fitting)) : cellSize,
    scale: computeHeatmapScale(shown),
  }
}

function buildWeeks(data: DayCounts, days: number, now: Date): HeatmapDay[][] {
  const today = startOfDay(now)
  const start = startOfDay(now, -days)
  const weeks: HeatmapDay[][] = []
  // Counts calendar days: adding 24 hours would skip or repeat a day when the clocks change.
  let date = startOfDay(start, -((start.getDay() + 6) % 7))
  for (let index = 0; date <= today; index += 1) {
    const dateStr = heatmapDateKey(date)
    const day = { date, dateStr, count: data[dateStr] ?? 0 }
    if (index % 7 === 0) weeks.push([day])
    else weeks[weeks.length - 1]!.push(day)
    date = startOfDay(date, 1)
  }
  return weeks
}

const startOfDay = (date: Date, offset = 0): Date =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + offset)

/** A month's label belongs to the week that contains its first day. */
const labelMonths = (weeks: HeatmapDay[][]): HeatmapLayout['monthLabels'] =>
  weeks.flatMap((week, weekIndex) => {
    const first = week.find(({ date }) => date.getDate() === 1)
    return first ? { label: `${first.date.getMonth() + 1}月`, weekIndex } : []
  })
