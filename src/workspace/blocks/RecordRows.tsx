/*
 * Draws records as rows of one list and passes a click on a row back with its record. A `layout`
 * takes precedence and leads to `SkinnedEntry`. Otherwise the dataset decides for the whole list:
 * with a date and time the rows start with the clock time, without one they start with the main
 * text and, where there is a done field, a checkbox. Changes to that checkbox go straight to
 * `records.toggle`, not through `onOpen`.
 */
import { formatClockTime } from '@/core/text/dateTexts'
import type { WorkspaceRecord } from '@/services/workspaceRecords'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { DATASET_ICONS } from '../records/datasetIcons'
import { fieldOfType, hasDateTime, isMissing, occurredAt, recordSummary, recordTitle } from '../records/recordTexts'
import type { SectionLayout } from '../records/sectionLayouts'
import { valueText } from './entryTexts'
import { DoneBox, RecordRow } from './RecordRow'
import { SkinnedEntry } from './SkinnedEntry'
import type { DatasetRecords } from './useDatasetRecords'

export interface RecordRowsProps {
  rows: readonly WorkspaceRecord[]
  records: DatasetRecords
  layout?: SectionLayout
  onOpen: (record: WorkspaceRecord) => void
}

/** A list of records. The dataset and `layout` decide how a row looks. */
export function RecordRows({ rows, records, layout, onOpen }: RecordRowsProps) {
  // Both candidates are components defined at module level. Creating one here instead would give
  // React a new type on each render and remount the rows.
  const Row = hasDateTime(records.dataset) ? TimedRecordRow : PlainRecordRow
  return (
    <Surface as="ul" className="overflow-hidden rounded-card">
      {rows.map((record) => {
        const shared = { record, records, onOpen: () => onOpen(record) }
        return layout ? (
          <SkinnedEntry key={record.id} {...shared} layout={layout} />
        ) : (
          <Row key={record.id} {...shared} />
        )
      })}
    </Surface>
  )
}

interface RowProps {
  record: WorkspaceRecord
  records: DatasetRecords
  onOpen: () => void
}

function TimedRecordRow({ record, records: { dataset, disabled }, onOpen }: RowProps) {
  // A dataset id without an entry in `DATASET_ICONS` gives no icon, and the row is drawn without
  // one.
  const Icon = DATASET_ICONS[dataset.id]
  // `getMonth` counts from 0, so the row adds 1 to it: a date in March gives 2 and is shown as 3月.
  const date = occurredAt(record)
  const title = recordTitle(dataset, record.values)
  return (
    <RecordRow label={`编辑${title}`} disabled={disabled} onOpen={onOpen} className="flex items-center gap-3">
      <time className="w-14 shrink-0 text-xs whitespace-nowrap text-muted-foreground tabular-nums">
        <b className="block text-sm font-semibold text-foreground">{formatClockTime(date)}</b>
        {date.getMonth() + 1}月{date.getDate()}日
      </time>
      {Icon && <Icon size={18} strokeWidth={1.75} aria-hidden className="shrink-0 text-muted-foreground" />}
      <span className="min-w-0 grow">
        <span className="block truncate">{title}</span>
        <span className="block truncate text-xs text-muted-foreground">
          {recordSummary(dataset, record.values) || dataset.label}
        </span>
      </span>
    </RecordRow>
  )
}

function PlainRecordRow({ record, records, onOpen }: RowProps) {
  const { dataset, doneField, disabled } = records
  const { values } = record
  // The first text field names the record. A dataset without one uses its first field of whatever
  // type, and `main` is undefined when there are no fields at all, so the uses below allow for
  // that.
  const main = fieldOfType(dataset, 'text') ?? dataset.fields[0]
  const text = main ? valueText(values[main.id], main.type) : ''
  // The second line leaves out the main field, which is already shown above, as well as booleans
  // and missing values. With the main field 买牛奶, an amount of 2 and an empty note, only the 2 is
  // left.
  const others = dataset.fields
    .filter(({ id, type }) => id !== main?.id && type !== 'boolean' && !isMissing(values[id]))
    .map(({ id, type }) => valueText(values[id], type))
  // Only a stored `true` counts as done; a missing value leaves the box unchecked and the text
  // without a line through it.
  const isDone = !!doneField && values[doneField.id] === true
  return (
    <RecordRow label={`编辑${text || '记录'}`} disabled={disabled} onOpen={onOpen} className="flex items-center gap-3">
      {doneField && (
        <DoneBox
          label={`完成${text || '记录'}`}
          checked={isDone}
          disabled={disabled}
          onToggle={(checked) => records.toggle(record, checked)}
        />
      )}
      <span className="min-w-0 grow">
        <span className={cn('block truncate', isDone && 'text-muted-foreground line-through')}>
          {text || '未命名记录'}
        </span>
        {others.length > 0 && (
          <span className="block truncate text-xs text-muted-foreground">{others.join(' · ')}</span>
        )}
      </span>
    </RecordRow>
  )
}
