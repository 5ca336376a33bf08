/** Today's totals of a dataset, for counters and timers. */
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceDataset, WorkspaceRecord } from '@/services/workspaceRecords'
import { dayRange } from '../data/dayRange'
import { dateFieldOf, fieldOfType, numberOf, rowsOfToday } from '../records/recordTexts'

export interface TodayFigures {
  count: number
  /** Sum of the first number field. */
  sum: number
  /** Today's records, newest first. Only the first page of them if the server has calculated the totals. */
  rows: readonly WorkspaceRecord[]
}

const sumOf = (dataset: WorkspaceDataset, rows: readonly WorkspaceRecord[]): number => {
  const id = fieldOfType(dataset, 'number')?.id ?? ''
  return rows.reduce((sum, { values }) => sum + numberOf(values[id]), 0)
}

/** Calculates today's totals from the records of all days. */
export function countToday(dataset: WorkspaceDataset, all: readonly WorkspaceRecord[], today: string): TodayFigures {
  const rows = rowsOfToday(all, { dateField: dateFieldOf(dataset), today })
  return { count: rows.length, sum: sumOf(dataset, rows), rows }
}

/** The server can only filter by these date fields. For other fields all records are loaded and filtered here. */
const SERVER_DATES = ['occurred_at', 'scheduled_on', 'date']

/** Asks the server, because the loaded page of records may be from other days, or have only some of today's records. */
export async function fetchTodayFigures(dataset: WorkspaceDataset, today: string): Promise<TodayFigures> {
  const dateField = dateFieldOf(dataset)
  const isKnown = !dateField || SERVER_DATES.includes(dateField.id)
  const query = { dataset: dataset.id, ...(isKnown && dayRange(today)) }
  const { items, nextCursor, summary } = await workspaceApi.searchRecords(query)
  const counted = isKnown ? summary.find(({ datasetId }) => datasetId === dataset.id) : undefined
  const field = fieldOfType(dataset, 'number')?.id
  // The server's summary has sums only for these two fields. For others, all pages are loaded and added up.
  if (counted && (field === 'amount' || field === 'minutes'))
    return { count: counted.count, sum: counted[field], rows: items }
  const rows = [...items]
  for (let cursor = nextCursor; cursor;) {
    const next = await workspaceApi.searchRecords({ ...query, cursor })
    rows.push(...next.items)
    cursor = next.nextCursor
  }
  return isKnown ? { count: rows.length, sum: sumOf(dataset, rows), rows } : countToday(dataset, rows, today)
}
