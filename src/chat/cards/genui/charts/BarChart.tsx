import { drawnValues, scaleOf, seriesColor, type ChartSeries } from './chartFigures'
import { ChartLegend } from './ChartLegend'

interface BarChartProps {
  labels: readonly string[]
  series: readonly ChartSeries[]
}

/** Each series has its own scale, so that kilometres and hours can be shown side by side. */
export function BarChart({ labels, series }: BarChartProps) {
  const bars = series.map(({ name, values }) => ({ name, values: drawnValues(labels, values), scale: scaleOf(values) }))
  return (
    <figure className="flex flex-col gap-1.5">
      <div aria-hidden className="flex h-24 gap-1.5 border-b border-border">
        {labels.map((label, at) => (
          <div key={at} className="flex min-w-0 flex-1 items-end justify-center gap-0.5">
            {bars.map(({ name, values, scale }, index) => (
              <span
                key={index}
                title={`${name} ${label}: ${values[at]}`}
                className="max-w-7 min-w-0 flex-1 rounded-t-[0.25rem]"
                style={{
                  height: `${Math.max(3, (values[at]! / scale) * 100)}%`,
                  background: seriesColor(index),
                }}
              />
            ))}
          </div>
        ))}
      </div>
      <div aria-hidden className="flex gap-1.5 text-center text-2xs text-muted-foreground tabular-nums">
        {labels.map((label, at) => (
          <span key={at} className="min-w-0 flex-1 truncate">
            {label}
          </span>
        ))}
      </div>
      <ChartLegend labels={labels} series={series} />
    </figure>
  )
}
