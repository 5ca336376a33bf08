/** One series of a chart. A model has written the values: they may be missing or may not be numbers. */
export interface ChartSeries {
  name: string
  values?: readonly number[]
}

export const CHART_SERIES_COLORS = ['var(--primary)', 'var(--info)', 'var(--warning)'] as const

export const CHART_SLICE_COLORS = [
  ...CHART_SERIES_COLORS,
  'var(--success)',
  'var(--domain-relation)',
  'var(--domain-mind)',
  'var(--domain-health)',
  'var(--domain-interest)',
] as const

export const seriesColor = (at: number): string => CHART_SERIES_COLORS[at % CHART_SERIES_COLORS.length]!

export function formatChartNumber(value: number): string {
  if (!Number.isFinite(value)) return '0'
  return Number.isInteger(value) ? String(value) : value.toFixed(1)
}

/** One value for each label. Missing and negative values become zero. */
export const drawnValues = (labels: readonly string[], values: readonly number[] = []): number[] =>
  labels.map((_, at) => Math.max(0, values[at] ?? 0) || 0)

/** The largest value, by which the others are divided; 1 if there is none above zero. */
export const scaleOf = (values: readonly number[] = []): number =>
  values.reduce((most, value) => (value > most ? value : most), 0) || 1

export interface Slice {
  label: string
  value: number
  percent: number
  /** Degrees from 3 o'clock, clockwise. */
  from: number
  to: number
}

export function toSlices(labels: readonly string[], values: readonly number[] = []): Slice[] {
  const kept = labels
    .map((label, at) => ({ label, value: values[at] ?? 0 }))
    .filter(({ value }) => Number.isFinite(value) && value > 0)
  const total = kept.reduce((sum, { value }) => sum + value, 0)
  let from = -90
  return kept.map(({ label, value }) => {
    const start = from
    from += (360 * value) / total
    return { label, value, percent: Math.round((100 * value) / total), from: start, to: from }
  })
}

const RADIUS = 46
const place = (degrees: number): string => {
  const angle = (degrees * Math.PI) / 180
  return `${(50 + RADIUS * Math.cos(angle)).toFixed(2)} ${(50 + RADIUS * Math.sin(angle)).toFixed(2)}`
}

/** The outline of a slice in a box of 100 by 100. */
export function slicePath({ from, to }: Pick<Slice, 'from' | 'to'>): string {
  const arcTo = (degrees: number, large = 0) => `A${RADIUS} ${RADIUS} 0 ${large} 1 ${place(degrees)}`
  const start = `M50 50L${place(from)}`
  // An SVG arc that ends where it begins is not drawn, so a full circle consists of two halves.
  if (to - from >= 359.999) return `${start}${arcTo(from + 180)}${arcTo(from + 360)}Z`
  return `${start}${arcTo(to, to - from > 180 ? 1 : 0)}Z`
}
