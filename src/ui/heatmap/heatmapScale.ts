/** How many records each day has, by its key: 2026-03-05. */
export type DayCounts = Partial<Record<string, number>>

export interface HeatmapScale {
  /** The highest count of each of the four levels. Counts above the last one also get the fourth level. */
  thresholds: readonly [number, number, number, number]
  min: number
  max: number
  activeDays: number
}

export type HeatmapLevel = 0 | 1 | 2 | 3 | 4

export const HEATMAP_LEVEL_CLASSES = ['bg-heat-0', 'bg-heat-1', 'bg-heat-2', 'bg-heat-3', 'bg-heat-4'] as const

const EMPTY_SCALE: HeatmapScale = { thresholds: [0, 0, 0, 0], min: 0, max: 0, activeDays: 0 }

const isActive = (count: number | undefined): count is number => Number.isFinite(count) && count! > 0

/**
 * The thresholds depend on the user's own counts. So busier days stand out, whether the user usually writes little or a
 * lot.
 */
export function computeHeatmapScale(counts: DayCounts): HeatmapScale {
  const sorted = Object.values(counts)
    .filter(isActive)
    .sort((a, b) => a - b)
  const activeDays = sorted.length
  if (!activeDays) return EMPTY_SCALE
  const min = sorted[0]!
  const max = sorted[activeDays - 1]!
  const quarter = (part: number) => Math.max(1, Math.min(max, Math.round((max * part) / 4)))
  if (min === max) return { thresholds: [quarter(1), quarter(2), quarter(3), quarter(4)], min, max, activeDays }

  let previous = 0
  const quantile = (share: number) => {
    const count = Math.ceil(sorted[Math.max(0, Math.ceil(share * activeDays) - 1)]!)
    previous = Math.min(max, Math.max(count, previous + 1))
    return previous
  }
  return { thresholds: [quantile(0.2), quantile(0.4), quantile(0.6), quantile(0.8)], min, max, activeDays }
}

export function heatmapLevel(count: number, { thresholds, activeDays }: HeatmapScale): HeatmapLevel {
  if (!isActive(count) || !activeDays) return 0
  const place = thresholds.findIndex((threshold) => count <= threshold)
  return (place < 0 ? 4 : place + 1) as HeatmapLevel
}
