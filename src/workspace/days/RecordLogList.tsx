import { ChartSpline, ChevronRight } from 'lucide-react'
import { useToday } from '@/core/activity/useToday'
import { formatClockTime, formatDayHeading, toLocalDateKey } from '@/core/text/dateTexts'
import type { WorkspaceSearchRecord } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { isDateOnly, eventTime } from '../data/eventTime'
import type { RecordSelection, WorkspaceViewData } from '../data/viewData'
import { DATASET_ICONS } from '../records/datasetIcons'
import { recordSummary, recordTitle } from '../records/recordTexts'
import { GROWTH_DATASET_ID } from '../spec/specKinds'
import { compactSummary } from './compactSummary'

interface RowsProps {
  data: WorkspaceViewData
  onSelect: (selection: RecordSelection) => void
  /** Shows at most three fields of each record instead of all. */
  compact: boolean
  onLocateGrowth?: (record: WorkspaceSearchRecord) => void
}

interface RecordLogListProps extends RowsProps {
  items: readonly WorkspaceSearchRecord[]
  /** Shows a heading above each day. */
  showDate: boolean
}

/** Groups consecutive records of the same day. */
function groupByDay(items: readonly WorkspaceSearchRecord[]): { day: string; rows: WorkspaceSearchRecord[] }[] {
  const groups: { day: string; rows: WorkspaceSearchRecord[] }[] = []
  for (const row of items) {
    const day = toLocalDateKey(new Date(row.occurredAt))
    const last = groups.at(-1)
    if (last?.day === day) last.rows.push(row)
    else groups.push({ day, rows: [row] })
  }
  return groups
}

/** Records of all datasets, in the given order. */
export function RecordLogList({ items, showDate, ...rows }: RecordLogListProps) {
  const today = useToday()
  const groups = showDate ? groupByDay(items) : [{ day: '', rows: [...items] }]
  return (
    <div className="grid grid-cols-1 gap-4">
      {groups.map(({ day, rows: own }) => (
        <div key={own[0]?.id ?? day}>
          {day && <h4 className="px-1 pb-2 text-xs text-muted-foreground">{formatDayHeading(day, today)}</h4>}
          <Surface className="overflow-hidden rounded-card">
            {own.map((record) => (
              <RecordLogRow key={`${record.datasetId}:${record.id}`} record={record} {...rows} />
            ))}
          </Surface>
        </div>
      ))}
    </div>
  )
}

function RecordLogRow({
  data,
  record,
  onSelect,
  compact,
  onLocateGrowth,
}: RowsProps & { record: WorkspaceSearchRecord }) {
  const { datasetId, values } = record
  const dataset = data.datasets.find(({ id }) => id === datasetId)
  if (!dataset) return null
  const Icon = DATASET_ICONS[datasetId]
  const summary = compact ? compactSummary(dataset, values, data.skin) : recordSummary(dataset, values)
  const isGrowth = onLocateGrowth && datasetId === GROWTH_DATASET_ID
  return (
    <div className="relative flex items-center before:absolute before:top-0 before:right-0 before:left-15.5 before:h-px before:bg-border first:before:hidden">
      <button
        type="button"
        onClick={() => onSelect({ datasetId, record })}
        className="flex min-h-row min-w-0 grow items-center gap-3 px-4 py-2.5 text-left -outline-offset-2 transition-colors hover:bg-fill"
      >
        {Icon && (
          <span className="grid size-8.5 shrink-0 place-items-center rounded-full bg-fill text-muted-foreground">
            <Icon size={18} strokeWidth={1.75} aria-hidden />
          </span>
        )}
        <span className="min-w-0 grow">
          <span className="flex items-baseline justify-between gap-3">
            <span className="min-w-0 truncate md:text-sm">{recordTitle(dataset, values)}</span>
            {!isDateOnly(eventTime(values)) && (
              <time className="shrink-0 text-xs text-muted-foreground tabular-nums">
                {formatClockTime(record.occurredAt)}
              </time>
            )}
          </span>
          <span className="block truncate text-xs text-muted-foreground">
            {[dataset.label, summary].filter(Boolean).join(' · ')}
          </span>
        </span>
        <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
      </button>
      {isGrowth && (
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label="在成长分析中查看"
          className="mr-2"
          onClick={() => onLocateGrowth(record)}
        >
          <ChartSpline size={18} aria-hidden />
        </Button>
      )}
    </div>
  )
}
