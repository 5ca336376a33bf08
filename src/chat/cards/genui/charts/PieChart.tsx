import { CHART_SLICE_COLORS, formatChartNumber, slicePath, toSlices } from './chartFigures'

interface PieChartProps {
  labels: readonly string[]
  values?: readonly number[]
  donut: boolean
}

const sliceColor = (at: number): string => CHART_SLICE_COLORS[at % CHART_SLICE_COLORS.length]!

export function PieChart({ labels, values, donut }: PieChartProps) {
  const slices = toSlices(labels, values)
  if (!slices.length) return null
  const total = slices.reduce((sum, { value }) => sum + value, 0)
  return (
    <figure className="flex items-center gap-5">
      <svg aria-hidden viewBox="0 0 100 100" className="size-24 shrink-0">
        <g stroke="var(--card)" strokeLinejoin="round">
          {slices.map((slice, at) => (
            <path key={at} d={slicePath(slice)} fill={sliceColor(at)}>
              <title>{`${slice.label}: ${formatChartNumber(slice.value)}（${slice.percent}%）`}</title>
            </path>
          ))}
        </g>
        {donut && (
          <>
            <circle cx="50" cy="50" r="27" fill="var(--card)" />
            <text x="50" y="53.5" textAnchor="middle" className="fill-foreground text-[13px] font-semibold">
              {formatChartNumber(total)}
            </text>
          </>
        )}
      </svg>
      {/* The entries have the same order as the slices, clockwise from the top. */}
      <ul className="max-w-80 min-w-0 flex-1 text-xs leading-5">
        {slices.map(({ label, value, percent }, at) => (
          <li key={at} className="flex items-center gap-2">
            <span aria-hidden className="size-2 shrink-0 rounded-full" style={{ background: sliceColor(at) }} />
            <span className="min-w-0 flex-1 truncate">{label}</span>
            <span className="sr-only">{formatChartNumber(value)}，</span>
            <span className="text-muted-foreground tabular-nums">{percent}%</span>
          </li>
        ))}
      </ul>
    </figure>
  )
}
