import type { WorkspaceBlock } from '@/services/workspaceRecords'
import { Surface } from '@/ui/overlays/Surface'
import { formatAmount } from '../records/recordTexts'
import { parseFieldLabel } from '../spec/parseFieldLabel'
import { BlockNotice } from './BlockNotice'
import { SectionHeading } from './SectionHeading'
import { placeTrend, trendPoints } from './trend'
import type { DatasetRecords } from './useDatasetRecords'

const BASE = 102

const monthDay = (day: string): string => day.slice(5).replace('-', '/')

export function TrendBlock({ block, records }: { block: WorkspaceBlock; records: DatasetRecords }) {
  const { numberField, dateField } = records
  const points = trendPoints(records)
  const unit = numberField ? (parseFieldLabel(numberField.label).unit ?? '') : ''
  const last = points.at(-1)
  return (
    <section aria-label={block.title}>
      <SectionHeading title={block.title} meta={last && `最近 ${formatAmount(last.value)}${unit}`} />
      {dateField && points.length > 1 ? (
        <TrendChart title={block.title} points={points} unit={unit} />
      ) : (
        <BlockNotice
          title="还不够画趋势"
          text={
            numberField && dateField
              ? '再记两三条带数值的记录，这里就会连成折线。'
              : '这个数据集缺少数字字段或日期字段。'
          }
        />
      )}
    </section>
  )
}

function TrendChart({ title, points, unit }: { title: string; points: ReturnType<typeof trendPoints>; unit: string }) {
  const { min, max, places } = placeTrend(points)
  const line = places.map(({ x, y }) => `${x},${y}`).join(' ')
  const [low, high] = [formatAmount(min), formatAmount(max)]
  return (
    <Surface className="rounded-card p-card">
      <svg
        viewBox="0 0 320 120"
        role="img"
        aria-label={`${title}趋势，${points.length} 个点，从 ${low} 到 ${high}`}
        className="mx-auto w-full max-w-xl text-primary"
      >
        <polygon
          points={`${places[0]!.x},${BASE} ${line} ${places.at(-1)!.x},${BASE}`}
          fill="currentColor"
          opacity=".08"
        />
        <polyline
          points={line}
          fill="none"
          stroke="currentColor"
          strokeWidth="2"
          strokeLinejoin="round"
          strokeLinecap="round"
        />
        {places.map(({ x, y }, at) => (
          <circle key={points[at]!.id} cx={x} cy={y} r="2.5" fill="currentColor" />
        ))}
      </svg>
      <p className="flex justify-between gap-2 text-xs text-muted-foreground tabular-nums">
        <span>{monthDay(points[0]!.day)}</span>
        <span>
          {low} – {high}
          {unit}
        </span>
        <span>{monthDay(points.at(-1)!.day)}</span>
      </p>
    </Surface>
  )
}
