import { formatClockTime } from '@/core/text/dateTexts'
import type { WorkspaceDataset, WorkspaceField, WorkspaceValues, WorkspaceValue } from '@/services/workspaceRecords'
import { isMissing } from '../records/recordTexts'
import type { SectionLayout } from '../records/sectionLayouts'

/** A value as text, or an empty string if it is missing. */
export function valueText(value: WorkspaceValue, type?: WorkspaceField['type']): string {
  if (isMissing(value)) return ''
  if (typeof value === 'boolean') return value ? '是' : '否'
  if (type !== 'datetime') return String(value)
  const date = new Date(String(value))
  return Number.isNaN(date.getTime()) ? '' : `${date.getMonth() + 1}/${date.getDate()} · ${formatClockTime(date)}`
}

interface EntryText {
  id: string
  label: string
  text: string
}

export interface Entry {
  title: string
  lines: EntryText[]
  meta: EntryText[]
}

/** Picks the title, the text lines and the small details of a record in a template's list. */
export function describeEntry(dataset: WorkspaceDataset, layout: SectionLayout, values: WorkspaceValues): Entry {
  const textOf = (id: string) => valueText(values[id], dataset.fields.find((field) => field.id === id)?.type)
  const ownTitle = dataset.fields.some(({ id }) => id === 'title')
    ? 'title'
    : dataset.fields.find(({ type }) => type === 'text')?.id
  const titles = layout.skin === 'baby' ? ['title', 'food', 'kind', 'baby'] : ownTitle ? [ownTitle] : []
  const titleId = titles.find(textOf)
  const texts = (ids: readonly string[]) =>
    ids
      .filter((id) => id !== titleId)
      .flatMap((id): EntryText[] => {
        const field = dataset.fields.find((each) => each.id === id)
        const text = textOf(id)
        return field && text ? [{ id, label: field.label, text }] : []
      })
  const lines = texts(layout.lines)
  return {
    title: titleId ? textOf(titleId) : dataset.label,
    lines: lines.length || layout.lines.includes('note') ? lines : texts(['note']),
    meta: texts(layout.meta),
  }
}

const TIME_RANGE = /^(\d{1,2}:\d{2})\s*[-–—]\s*(\d{1,2}:\d{2})$/

/** Splits "第二节｜08:55-09:40" into its label, start and end. */
export function splitTimeSlot(value: string): { label: string; text: string; end?: string } {
  const [, label, rest] = /^([^·｜|]+)[·｜|](.+)$/s.exec(value) ?? []
  const text = (rest ?? value).trim()
  const [, start, end] = TIME_RANGE.exec(text) ?? []
  return { label: label?.trim() ?? '', text: start ?? text, end }
}
