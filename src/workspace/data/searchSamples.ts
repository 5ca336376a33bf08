import type {
  WorkspaceRecordQuery,
  WorkspaceSearchRecord,
  WorkspaceSearchResult,
  WorkspaceValue,
} from '@/services/workspaceRecords'
import { localDateTimeIso } from './dayRange'
import { isDateOnly, eventTime } from './eventTime'
import { sampleRows } from './sampleRows'
import type { WorkspaceViewData } from './viewData'

const PAGE_SIZE = 30

const plain = (value: WorkspaceValue): string =>
  (value === undefined || value === null ? '' : String(value)).toLowerCase()

/** When the recorded event took place. */
function timeOfRecord({ values, updatedAt }: Pick<WorkspaceSearchRecord, 'values' | 'updatedAt'>): string {
  const time = eventTime(values)
  return isDateOnly(time) ? localDateTimeIso(time, '00:00') : time || updatedAt
}

/** Searches the records of a template or preview, which aren't on the server. */
export function searchSamples(view: WorkspaceViewData, query: WorkspaceRecordQuery): WorkspaceSearchResult {
  const words = plain(query.q).split(/\s+/).filter(Boolean)
  const baby = plain(query.baby).trim()
  const found = view.datasets
    .filter(({ id }) => !query.dataset || id === query.dataset)
    .flatMap(({ id: datasetId, label }) =>
      sampleRows(view, datasetId)
        .map((row): WorkspaceSearchRecord => ({ ...row, datasetId, occurredAt: timeOfRecord(row) }))
        .filter(({ occurredAt, values }) => {
          if ((query.from && occurredAt < query.from) || (query.to && occurredAt >= query.to)) return false
          if (baby && plain(values.baby).trim() !== baby) return false
          const texts = [plain(label), ...Object.values(values).map(plain)]
          return words.every((word) => texts.some((text) => text.includes(word)))
        }),
    )
    .sort((a, b) => b.occurredAt.localeCompare(a.occurredAt))
  const start = Number(query.cursor) || 0
  const end = start + PAGE_SIZE
  return {
    items: found.slice(start, end),
    nextCursor: end < found.length ? String(end) : null,
    summary: view.datasets.map(({ id }) => {
      const own = found.filter(({ datasetId }) => datasetId === id)
      const sum = (field: string) => own.reduce((total, { values }) => total + (Number(values[field]) || 0), 0)
      return { datasetId: id, count: own.length, amount: sum('amount'), minutes: sum('minutes') }
    }),
  }
}
