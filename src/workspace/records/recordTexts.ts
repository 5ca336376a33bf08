import { toLocalDateKey } from '@/core/text/dateTexts'
import type {
  WorkspaceDataset,
  WorkspaceField,
  WorkspaceRecord,
  WorkspaceValues,
  WorkspaceValue,
} from '@/services/workspaceRecords'

const TITLE_FIELDS = ['title', 'food', 'kind']
/** Fields that the row already shows elsewhere, or that mean nothing without their label. */
const NOT_IN_SUMMARY = ['title', 'kind', 'occurred_at', 'done']

const textOf = (value: WorkspaceValue): string => (typeof value === 'string' ? value.trim() : '')

/** A text of spaces counts as missing too. Otherwise the record would have an invisible title in the list. */
export const isMissing = (value: WorkspaceValue): boolean =>
  typeof value === 'string' ? !value.trim() : value === undefined || value === null

export const fieldOfType = (
  dataset: WorkspaceDataset,
  ...types: WorkspaceField['type'][]
): WorkspaceField | undefined => dataset.fields.find(({ type }) => types.includes(type))

export function recordTitle(dataset: WorkspaceDataset, values: WorkspaceValues): string {
  const firstText = fieldOfType(dataset, 'text')?.id
  const named = [...TITLE_FIELDS, ...(firstText ? [firstText] : [])].map((id) => textOf(values[id]))
  return named.find(Boolean) ?? dataset.label
}

/** A date and time in the device's locale. */
export function formatDeviceDateTime(value: WorkspaceValue): string {
  const date = new Date(String(value))
  return Number.isNaN(date.getTime()) ? '' : date.toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' })
}

export const recordSummary = (dataset: WorkspaceDataset, values: WorkspaceValues): string =>
  dataset.fields
    .filter(({ id }) => !NOT_IN_SUMMARY.includes(id) && !isMissing(values[id]) && values[id] !== false)
    .map(({ id, label, type }) => {
      const value = values[id]
      if (value === true) return label
      if (typeof value === 'number') return `${label} ${value}`
      return type === 'datetime' ? formatDeviceDateTime(value) : String(value)
    })
    .filter(Boolean)
    .join(' · ')

/** The date in the record's date field, or the date of its last change if that field is empty. */
export function recordDate({ values, updatedAt }: WorkspaceRecord, dateField?: WorkspaceField): Date {
  const value = dateField && textOf(values[dateField.id])
  const date = value ? new Date(dateField.type === 'date' ? `${value}T00:00:00` : value) : undefined
  return date && !Number.isNaN(date.getTime()) ? date : new Date(updatedAt)
}

export const dateFieldOf = (dataset: WorkspaceDataset): WorkspaceField | undefined =>
  fieldOfType(dataset, 'date') ?? fieldOfType(dataset, 'datetime')

export const numberOf = (value: WorkspaceValue): number =>
  typeof value === 'number' && Number.isFinite(value) ? value : 0

interface TodayOptions {
  dateField?: WorkspaceField
  today: string
}

export const rowsOfToday = (rows: readonly WorkspaceRecord[], { dateField, today }: TodayOptions): WorkspaceRecord[] =>
  rows.filter((row) => toLocalDateKey(recordDate(row, dateField)) === today)

/** Rounds to one decimal place, which also hides floating-point errors in sums like 8.1 + 8.9. */
export const formatAmount = (value: number): string => String(Math.round(value * 10) / 10)

export const hasDateTime = ({ fields }: WorkspaceDataset): boolean =>
  fields.some(({ id, type }) => id === 'occurred_at' && type === 'datetime')

/** Baby records are sorted by when the event happened, not by when the record was saved. */
export const isChronological = (dataset: WorkspaceDataset): boolean =>
  dataset.id.startsWith('baby_') && hasDateTime(dataset)

export const occurredAt = ({ values, updatedAt }: WorkspaceRecord): Date => {
  const date = new Date(textOf(values.occurred_at) || updatedAt)
  return Number.isNaN(date.getTime()) ? new Date(updatedAt) : date
}
