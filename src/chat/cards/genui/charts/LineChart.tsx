import { drawnValues, scaleOf, seriesColor, type ChartSeries } from './chartFigures'
import { ChartLegend } from './ChartLegend'

interface LineChartProps {
  labels: readonly string[]
  series: readonly ChartSeries[]
  area: boolean
}

/** The dash patterns of the lines, so that they differ not only in colour. */
const DASHES = [undefined, '6 3', '2 3']

export function LineChart({ labels, series, area }: LineChartProps) {
  const scale = scaleOf(series.flatMap(({ values = [] }) => values))
  const step = labels.length > 1 ? 100 / (labels.length - 1) : 0
  const lines = series.map(({ values }) =>
    drawnValues(labels, values)
      .map((value, at) => `${at * step},${38 - (36 * value) / scale}`)
      .join(' '),
  )
  return (
    <figure className="flex flex-col gap-1.5">
      <svg aria-hidden viewBox="0 0 100 40" preserveAspectRatio="none" className="h-24 w-full overflow-visible">
        {area &&
          lines.map((line, at) => (
            <polygon key={at} points={`0,40 ${line} 100,40`} fill={seriesColor(at)} opacity={0.15} />
          ))}
        {lines.map((line, at) => (
          <polyline
            key={at}
            points={line}
            fill="none"
            stroke={seriesColor(at)}
            strokeWidth={1.5}
            strokeDasharray={DASHES[at % DASHES.length]}
            strokeLinejoin="round"
            vectorEffect="non-scaling-stroke"
          />
        ))}
      </svg>
      <ChartLegend labels={labels} series={series} />
      <div aria-hidden className="flex justify-between gap-1.5 text-2xs text-muted-foreground tabular-nums">
        {labels.map((label, at) => (
          <span key={at} className="min-w-0 truncate">
            {label}
          </span>
        ))}
      </div>
    </figure>
  )
}
