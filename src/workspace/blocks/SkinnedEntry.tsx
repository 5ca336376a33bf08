/*
 * Draws one record by following a template layout: the mark and the done box on top, then the
 * title, the measures, the longer lines and the remaining details. `describeEntry` prepares the
 * texts, while the mark and the measures are looked up as fields, because their components need
 * the field's type and label. A click opens the record through `RecordRow`, and the box calls
 * `records.toggle`.
 */
import type { WorkspaceRecord } from '@/services/workspaceRecords'
import { cn } from '@/ui/cn'
import type { SectionLayout } from '../records/sectionLayouts'
import { EntryMark, EntryMeasure } from './EntryFigures'
import { describeEntry } from './entryTexts'
import { DoneBox, RecordRow } from './RecordRow'
import type { DatasetRecords } from './useDatasetRecords'

interface SkinnedEntryProps {
  record: WorkspaceRecord
  records: DatasetRecords
  layout: SectionLayout
  onOpen: () => void
}

/** A record in the layout of a workspace template: `layout` says where each field is shown. */
export function SkinnedEntry({ record, records, layout, onOpen }: SkinnedEntryProps) {
  const { dataset, doneField, disabled } = records
  const { values } = record
  const { title, lines, meta } = describeEntry(dataset, layout, values)
  // Keeps the order of the layout and drops ids that the dataset doesn't have, since `flatMap`
  // flattens the empty array to nothing. The mark goes through here too, so an unknown mark simply
  // isn't drawn.
  const fieldsOf = (ids: readonly string[]) =>
    ids.flatMap((id) => dataset.fields.find((field) => field.id === id) ?? [])
  // Filtered here so that no empty list is drawn when none of the measures has a value. A 0 passes
  // and is kept.
  const measures = fieldsOf(layout.measures).filter(({ id }) => values[id] !== undefined && values[id] !== '')
  // The `baby` skin has no checkbox even if the dataset has a done field. A record that is already
  // done is still struck through there, because `isDone` doesn't depend on the skin.
  const hasBox = doneField && layout.skin !== 'baby'
  const isDone = !!doneField && values[doneField.id] === true
  return (
    <RecordRow label={`编辑${title}`} disabled={disabled} onOpen={onOpen} className="grid grid-cols-1 gap-1">
      <div className="flex items-center justify-between gap-3">
        {fieldsOf([layout.mark]).map((field) => (
          <EntryMark key={field.id} field={field} value={values[field.id]} />
        ))}
        {hasBox && (
          <span className="ml-auto">
            <DoneBox
              label={`完成${title}`}
              text={doneField.label}
              checked={isDone}
              disabled={disabled}
              onToggle={(checked) => records.toggle(record, checked)}
            />
          </span>
        )}
      </div>
      <p className={cn('wrap-anywhere', isDone ? 'text-muted-foreground line-through' : 'font-semibold')}>{title}</p>
      {measures.length > 0 && (
        <ul className="flex flex-wrap gap-x-4 gap-y-1 text-xs text-muted-foreground tabular-nums">
          {measures.map((field) => (
            <EntryMeasure key={field.id} field={field} value={values[field.id]} />
          ))}
        </ul>
      )}
      {lines.map(({ id, label, text }) => (
        <p key={id} className="flex items-baseline gap-2">
          <span className="shrink-0 text-xs text-muted-foreground">{label}</span>
          <span className={cn('min-w-0 font-serif wrap-anywhere', isDone && 'text-muted-foreground')}>{text}</span>
        </p>
      ))}
      {meta.length > 0 && (
        <p className="text-xs wrap-anywhere text-muted-foreground tabular-nums">
          {meta.map(({ label, text }) => `${label} ${text}`).join(' · ')}
        </p>
      )}
    </RecordRow>
  )
}
