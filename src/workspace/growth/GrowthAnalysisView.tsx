/*
 * Shows one baby's growth measurements as a chart, a detail card and a list, all derived during
 * rendering from the loaded rows and a single `choice` object. The rows are first joined with the
 * focused record, then narrowed to a baby and a period, and finally turned into points for the
 * chosen metric. The chart and the list both report the id of a tapped measurement, which selects
 * the row for the detail card.
 */
import { useState } from 'react'
import { useToday } from '@/core/activity/useToday'
import { formatDateKey } from '@/core/text/dateTexts'
import type { GrowthChartSpec, WorkspaceSearchRecord } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { Select } from '@/ui/menus/Select'
import { Surface } from '@/ui/overlays/Surface'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { FailureRow } from '../FailureRow'
import { GrowthChart } from './GrowthChart'
import {
  GROWTH_METRICS,
  GROWTH_PERIODS,
  growthBabyName,
  growthNumber,
  growthPoints,
  growthRowsOf,
  isGrowthValue,
  metricOf,
  withFocus,
  type GrowthMetric,
} from './growthData'
import { GrowthMeasurementDetail } from './GrowthMeasurementDetail'
import { useGrowthRows } from './useGrowthRows'

interface GrowthAnalysisViewProps {
  chart: GrowthChartSpec
  /** Shows sample data and sends no requests. */
  preview: boolean
  /** The measurement that the user opened from the search. */
  focus?: WorkspaceSearchRecord
}

/**
 * The list starts with this many rows and grows by the same number. Changing the baby or the
 * period sets it back.
 */
const LIST_STEP = 8

/**
 * What the user chose, kept even if it no longer matches the rows. `baby` and `selected` are
 * therefore checked against the current rows on each render.
 */
interface Choice {
  baby?: string
  metric: string
  period: string
  selected?: string
  length: number
}

const choiceFor = (chart: GrowthChartSpec, focus?: WorkspaceSearchRecord): Choice => {
  const begin = { metric: metricOf(chart.metric).key, period: chart.period, length: LIST_STEP }
  if (!focus) return begin
  // The first metric for which the focused record has a valid value wins over the chart's own
  // metric. A record that only has a height of 50 opens on the height, even if the chart is set to
  // weight. Otherwise its point would be missing.
  const metric = GROWTH_METRICS.find(({ key }) => isGrowthValue(focus.values[key]))?.key ?? begin.metric
  // With a shorter period, an old measurement would be filtered out, and its detail card with it.
  return { ...begin, metric, period: 'all', baby: growthBabyName(focus), selected: focus.id }
}

/** A chart and a list of a baby's measurements. */
export function GrowthAnalysisView({ chart, preview, focus }: GrowthAnalysisViewProps) {
  const today = useToday()
  const { rows, limited, error, retry } = useGrowthRows(preview)
  const [choice, setChoice] = useState(() => choiceFor(chart, focus))
  const [followed, setFollowed] = useState(focus)
  // Setting state during rendering makes React render again before it paints, so the old choice is
  // never shown with the new focus. `followed` must be updated here, or the condition would stay
  // true and the renders would repeat endlessly. If the focus is removed, the current choice
  // stays.
  if (followed !== focus) {
    setFollowed(focus)
    if (focus) setChoice(choiceFor(chart, focus))
  }
  // Merges into the choice of this render, so a second call in the same event handler would undo
  // the first one. Pass all related changes in one call.
  const choose = (change: Partial<Choice>) => setChoice({ ...choice, ...change })

  // While the rows are loading or after a failed first load, this already contains the focused
  // record, so its detail card and list entry don't have to wait for the server.
  const known = withFocus(rows ?? [], focus)
  const babies = [...new Set(known.map(growthBabyName))]
  // Compares with undefined because an empty name is a valid choice: it stands for the records
  // without a nickname. If the chosen baby is no longer among the records, the first one is shown.
  const baby = choice.baby !== undefined && babies.includes(choice.baby) ? choice.baby : (babies[0] ?? '')
  const shown = growthRowsOf(known, { baby, period: choice.period, today })
  const metric = metricOf(choice.metric)
  const points = growthPoints(shown, metric)
  // Searches only the visible rows. A shorter period can thus hide the detail card, and a longer
  // one brings it back, because changing the period doesn't clear the selected id.
  const selected = shown.find(({ id }) => id === choice.selected)
  return (
    <section aria-label="成长分析" className="grid grid-cols-1 gap-5">
      <Surface className="grid gap-4 rounded-card p-card">
        <header className="flex items-center justify-between gap-3">
          <h2 className="text-lg font-semibold">成长分析</h2>
          <span className="text-xs text-muted-foreground">{preview ? '示例数据 · 只读' : '只读'}</span>
        </header>
        <div className="flex flex-wrap gap-2">
          {babies.length > 1 && (
            <Select
              aria-label="选择宝宝"
              className="w-auto grow"
              value={`baby:${baby}`}
              options={babies.map((name) => ({ value: `baby:${name}`, label: name || '未填写昵称' }))}
              onChange={(value) =>
                choose({ baby: value.slice('baby:'.length), selected: undefined, length: LIST_STEP })
              }
            />
          )}
          <Select
            aria-label="测量时间范围"
            className="w-auto grow"
            value={choice.period}
            options={GROWTH_PERIODS}
            onChange={(period) => choose({ period, length: LIST_STEP })}
          />
        </div>
        <SegmentedControl
          ariaLabel="测量指标"
          options={GROWTH_METRICS.map(({ key, label }) => ({ value: key, label }))}
          value={metric.key}
          onChange={(next) => choose({ metric: next })}
        />
        {error ? (
          <FailureRow message={error} action="重试" onRetry={retry} />
        ) : !rows ? (
          <p role="status" className="py-10 text-center text-sm text-muted-foreground">
            正在读取成长记录…
          </p>
        ) : points.length ? (
          <GrowthChart
            points={points}
            unit={metric.unit}
            style={chart.style}
            selected={selected?.id}
            onSelect={(id) => choose({ selected: id })}
          />
        ) : (
          <p className="py-10 text-center text-sm text-muted-foreground">此范围内没有{metric.label}测量记录。</p>
        )}
        {limited && (
          <p className="text-xs text-muted-foreground">图表最多加载最近 240 条测量，更早的记录可用搜索定位。</p>
        )}
      </Surface>
      {selected && <GrowthMeasurementDetail row={selected} locate={selected.id === focus?.id} />}
      {shown.length > 0 && (
        <MeasurementList
          rows={shown}
          metric={metric}
          length={choice.length}
          selected={selected?.id}
          onSelect={(id) => choose({ selected: id })}
          onMore={() => choose({ length: choice.length + LIST_STEP })}
        />
      )}
    </section>
  )
}

interface MeasurementListProps {
  /** The measurements, oldest first. */
  rows: readonly WorkspaceSearchRecord[]
  metric: GrowthMetric
  length: number
  selected?: string
  onSelect: (id: string) => void
  onMore: () => void
}

/**
 * Takes the newest rows from the end and shows them newest first: with 20 rows and a length of 8,
 * the rows 20 down to 13. `slice` returns a copy, so `reverse` leaves the caller's array in its
 * order. A row without a valid value for the metric stays in the list, although the chart has no
 * point for it.
 */
function MeasurementList({ rows, metric: { key, unit }, length, selected, onSelect, onMore }: MeasurementListProps) {
  return (
    <section>
      <h3 className="px-1 pb-2 text-xs text-muted-foreground">测量记录</h3>
      <Surface className="overflow-hidden rounded-card">
        {rows
          .slice(-length)
          .reverse()
          .map(({ id, occurredAt, values }) => {
            const value = values[key]
            return (
              <button
                key={id}
                type="button"
                aria-pressed={id === selected}
                onClick={() => onSelect(id)}
                className="flex min-h-row w-full items-center justify-between gap-3 border-border px-4 text-sm tabular-nums -outline-offset-2 transition-colors not-first:border-t hover:bg-fill aria-pressed:bg-primary-soft"
              >
                {formatDateKey(occurredAt)}
                <span className="text-muted-foreground">
                  {isGrowthValue(value) ? `${growthNumber(value)} ${unit}` : '未记录'}
                </span>
              </button>
            )
          })}
      </Surface>
      {length < rows.length && (
        <Button variant="ghost" className="mt-2 w-full" onClick={onMore}>
          更多测量
        </Button>
      )}
    </section>
  )
}
