import { addDays } from '@/core/text/calendarDays'
import { toLocalDateKey } from '@/core/text/dateTexts'
import type { WorkspaceField, WorkspaceRecord } from '@/services/workspaceRecords'
import { localDateTimeIso } from './dayRange'
import type { WorkspaceViewData } from './viewData'

/** The sample records were written for this day. Their dates are moved by the number of days since then. */
const SAMPLE_DAY = Date.UTC(2026, 0, 15)
const DAY_MS = 86_400_000

/** The sample records of a dataset, with dates moved to around today. */
export function sampleRows(view: WorkspaceViewData, datasetId: string): WorkspaceRecord[] {
  const changed = view.changedSamples?.[datasetId]
  if (changed) return changed
  const place = view.datasets.findIndex(({ id }) => id === datasetId)
  const fields = view.datasets[place]?.fields ?? []
  const today = toLocalDateKey()
  return (view.samples?.[datasetId] ?? []).map((sample, at) => {
    const values = { ...sample }
    for (const field of fields) {
      const value = sample[field.id]
      if (typeof value === 'string' && value) values[field.id] = moveToToday(value, { field, today, view })
    }
    const minutes = Math.max(0, 57 * at + 11 * place)
    const updatedAt = new Date(Date.parse(localDateTimeIso(today, '11:45')) - minutes * 60_000).toISOString()
    return { id: `sample-${at}`, revision: 1, updatedAt, values }
  })
}

interface Today {
  field: WorkspaceField
  today: string
  view: WorkspaceViewData
}

function moveToToday(value: string, { field, today, view }: Today): string {
  if (field.type === 'datetime' && field.id === 'occurred_at') {
    const time = value.slice(11, 16)
    return /^\d{2}:\d{2}$/.test(time) ? localDateTimeIso(today, time) : value
  }
  if (field.type !== 'date' || !view.shiftSampleDates) return value
  const days = (Date.parse(`${value}T00:00:00Z`) - SAMPLE_DAY) / DAY_MS
  return Number.isInteger(days) ? addDays(today, days) : value
}
