import { useState } from 'react'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { formatChartNumber, seriesColor, type ChartSeries } from './chartFigures'

interface ChartLegendProps {
  labels: readonly string[]
  series: readonly ChartSeries[]
}

function rangeOf(values: readonly number[] = []): string {
  const ends = values.length ? [Math.min(...values), Math.max(...values)] : [0, 0]
  return ends.map(formatChartNumber).join('–')
}

/**
 * The legend of a chart, and a table of all figures for users of touch screens and screen readers, who can't read them
 * from the chart.
 */
export function ChartLegend({ labels, series }: ChartLegendProps) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <div className="flex items-start gap-3 text-xs">
        <ul aria-hidden className="flex min-w-0 flex-1 flex-wrap gap-x-3.5 gap-y-0.5">
          {series.map(({ name, values }, at) => (
            <li key={at} className="flex items-center gap-1.5">
              <span className="size-2 shrink-0 rounded-full" style={{ background: seriesColor(at) }} />
              {name}
              <span className="shrink-0 text-muted-foreground tabular-nums">{rangeOf(values)}</span>
            </li>
          ))}
        </ul>
        <button
          type="button"
          aria-expanded={isOpen}
          className={cn('relative shrink-0 text-muted-foreground hover:text-foreground', TOUCH_AREA)}
          onClick={() => setIsOpen(!isOpen)}
        >
          {isOpen ? '收起数据' : '数据'}
        </button>
      </div>
      <div className={isOpen ? 'overflow-x-auto' : 'sr-only'}>
        <table className="w-full text-right text-xs tabular-nums">
          <thead className="text-muted-foreground">
            <tr>
              <td />
              {series.map(({ name }, at) => (
                <th key={at} scope="col" className="py-0.5 pl-3 font-normal">
                  {name}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {labels.map((label, row) => (
              <tr key={row}>
                <th scope="row" className="py-0.5 text-left font-normal text-muted-foreground">
                  {label}
                </th>
                {series.map(({ values }, at) => (
                  <td key={at} className="pl-3">
                    {values?.[row] ?? 0}
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </>
  )
}
