/*
 * Draws single field values of a record: `EntryMark` as a paragraph for the first line,
 * `EntryMeasure` as an item for a list of figures. Both get their text from `valueText` and draw
 * nothing when it is empty.
 */
import { formatClockTime, toLocalDateKey } from '@/core/text/dateTexts'
import type { WorkspaceField, WorkspaceValue } from '@/services/workspaceRecords'
import { parseFieldLabel } from '../spec/parseFieldLabel'
import { splitTimeSlot, valueText } from './entryTexts'

interface FigureProps {
  field: WorkspaceField
  value: WorkspaceValue
}

/** The field in the first line of a record, for example its time or school class. */
export function EntryMark({ field, value }: FigureProps) {
  const text = valueText(value, field.type)
  if (!text) return null
  // The raw value is parsed here, because the clock time and the day are shown as separate parts.
  // `text` has only served as the check for emptiness.
  if (field.id === 'occurred_at' && field.type === 'datetime') {
    const date = new Date(String(value))
    return <Mark text={formatClockTime(date)} below={toLocalDateKey(date)} />
  }
  if (field.id === 'time_slot') {
    const slot = splitTimeSlot(text)
    return <Mark label={slot.label} text={slot.text} below={slot.end && `至 ${slot.end}`} />
  }
  return <Mark label={field.label} text={text} />
}

const Mark = ({ label, text, below }: { label?: string; text: string; below?: string }) => (
  <p className="min-w-0 text-xs wrap-anywhere text-muted-foreground tabular-nums">
    {label && `${label} `}
    <b className="font-semibold text-foreground">{text}</b>
    {below && ` ${below}`}
  </p>
)

/**
 * Returns an `li`, so the caller has to supply the list around it.
 */
export function EntryMeasure({ field, value }: FigureProps) {
  const text = valueText(value, field.type)
  if (!text) return null
  const { name, unit } = parseFieldLabel(field.label)
  // Limits the bar to its track: 120 gives 100, -5 gives 0, and a value that isn't a number gives
  // 0. The text beside it still shows the value as it was recorded.
  const covered = Math.min(100, Math.max(0, Number(value) || 0))
  return (
    <li className="flex min-w-0 flex-wrap items-center gap-1 wrap-anywhere">
      {name} <b className="font-semibold text-foreground">{text}</b>
      {unit}
      {field.id === 'coverage' && unit === '%' && (
        <span aria-hidden className="ml-1 h-1.5 w-16 overflow-hidden rounded-full bg-fill">
          <span className="block h-full rounded-full bg-muted-foreground" style={{ width: `${covered}%` }} />
        </span>
      )}
    </li>
  )
}
