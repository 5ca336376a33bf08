import { useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useToday } from '@/core/activity/useToday'
import { isNotFound } from '@/core/http/ApiError'
import { messageOf } from '@/core/text/messageOf'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { workspaceApi } from '@/services/workspaceApi'
import type {
  WorkspaceDataset,
  WorkspaceRecord,
  WorkspaceRecordPage,
  WorkspaceValues,
} from '@/services/workspaceRecords'
import { useBusy } from '@/ui/form/useBusy'
import { reloadWorkspace } from '../data/useCustomWorkspace'
import { createRecord } from '../records/createRecord'
import { dateFieldOf, fieldOfType, isChronological, occurredAt } from '../records/recordTexts'
import { removeRecord } from '../records/removeRecord'
import { updateRecord } from '../records/updateRecord'
import { upsertRecord } from '../records/upsertRecord'
import { fetchTodayFigures, countToday } from './todayFigures'

interface DatasetRecordsOptions {
  dataset: WorkspaceDataset
  /**
   * Shown instead of the server's records: samples in a template, and an empty list in a preview or for an unsaved
   * dataset.
   */
  localRows?: WorkspaceRecord[]
  onLocalChange?: (rows: WorkspaceRecord[]) => void
  /** The dataset exists only in the composer's draft, so records can't be added yet. */
  locked: boolean
  /** Whether a block shows today's totals, which need a request of their own. */
  countsToday: boolean
}

interface RecordPage extends Pick<WorkspaceRecordPage, 'items' | 'nextCursor'> {
  /** The number of records on all pages. */
  total: number
  /** The number of completed records. Undefined if the server doesn't count them. */
  completed?: number
}

const FIRST_PAGE: (string | undefined)[] = [undefined]

async function readPage(dataset: WorkspaceDataset, cursor?: string): Promise<RecordPage> {
  if (!isChronological(dataset)) return workspaceApi.records(dataset.id, cursor)
  const { items, nextCursor, summary } = await workspaceApi.searchRecords({ dataset: dataset.id, cursor })
  const count = summary.find(({ datasetId }) => datasetId === dataset.id)?.count
  return { items, nextCursor, total: count ?? items.length }
}

/** The records of one dataset, requested once for all blocks that show them. */
export function useDatasetRecords(options: DatasetRecordsOptions) {
  const { dataset, localRows, onLocalChange, locked, countsToday } = options
  const today = useToday()
  const { canWork } = usePageActivity()
  const isLocal = localRows !== undefined
  const [cursors, setCursors] = useState(FIRST_PAGE)
  const cursor = cursors.at(-1)
  const doneField = fieldOfType(dataset, 'boolean')
  const { isBusy, run } = useBusy()

  const page = useLocalFirstQuery({
    key: ['workspace', 'records', { dataset: dataset.id, cursor }],
    fetcher: () =>
      readPage(dataset, cursor).catch((failure: unknown) => {
        // Another device has published a workspace without this dataset.
        if (isNotFound(failure)) void reloadWorkspace().catch(() => undefined)
        throw failure
      }),
    enabled: !isLocal,
  })
  const figures = useLocalFirstQuery({
    key: ['workspace', 'today', { dataset: dataset.id, today }],
    fetcher: () => fetchTodayFigures(dataset, today),
    enabled: !isLocal && countsToday,
    policy: { takesManyRequests: true },
  })
  // If the only record on this page was deleted, shows the page before.
  if (cursor && page.data && !page.data.items.length) setCursors(cursors.slice(0, -1))

  /** Changes the local rows, or those on the server. */
  const write = async (change: (rows: WorkspaceRecord[]) => WorkspaceRecord[], send: () => Promise<unknown>) => {
    if (isLocal) onLocalChange?.(change(localRows))
    else await send()
  }
  /** For changes made without the editor. Resolves to true if the change was saved. */
  const writeAlone = async (...change: Parameters<typeof write>): Promise<boolean> => {
    let isDone = false
    await run(async () => {
      await write(...change)
      isDone = true
    }, '保存失败，请刷新后重试')
    return isDone
  }

  const rows = localRows ?? page.data?.items ?? []
  const error = page.error ?? figures.error
  const isTimeline = isChronological(dataset)
  const isDone = ({ values }: WorkspaceRecord) => !!doneField && values[doneField.id] === true
  return {
    dataset,
    doneField,
    statusField: fieldOfType(dataset, 'status'),
    numberField: fieldOfType(dataset, 'number'),
    dateField: dateFieldOf(dataset),
    isTimeline,
    isLocal,
    locked,
    rows: isLocal && isTimeline ? [...rows].sort((a, b) => occurredAt(b).getTime() - occurredAt(a).getTime()) : rows,
    total: isLocal ? rows.length : (page.data?.total ?? 0),
    /** Today's totals. Undefined until they are loaded. */
    today: isLocal ? countToday(dataset, rows, today) : figures.data,
    completed: isLocal ? rows.filter(isDone).length : page.data?.completed,
    error: error ? messageOf(error, '记录读取失败') : '',
    /** False until the records are loaded. Before that, an empty list doesn't mean that there are none. */
    isKnown: isLocal || !!page.data,
    loading: !isLocal && !page.data && !page.error,
    disabled: isBusy || locked || (!isLocal && !canWork),
    pageNumber: cursors.length,
    nextCursor: page.data?.nextCursor ?? undefined,
    goBack: () => setCursors(cursors.slice(0, -1)),
    goOn: (next: string) => setCursors([...cursors, next]),
    reload: () => {
      void page.refresh()
      if (countsToday) void figures.refresh()
    },

    /** Saves a record from the editor, which shows failures itself. `edited` is the record before the changes. */
    save: (record: WorkspaceRecord, changes: WorkspaceValues, edited?: WorkspaceRecord) =>
      write(
        (before) => upsertRecord(before, record),
        () => (edited ? updateRecord(dataset, edited, changes) : createRecord(dataset.id, record)),
      ),
    remove: (record: WorkspaceRecord) =>
      write(
        (before) => before.filter(({ id }) => id !== record.id),
        () => removeRecord(dataset.id, record),
      ),
    toggle: (record: WorkspaceRecord, checked: boolean) => {
      if (!doneField) return
      const values = { [doneField.id]: checked }
      void writeAlone(
        (before) => upsertRecord(before, { ...record, values: { ...record.values, ...values } }),
        () => updateRecord(dataset, record, values),
      )
    },
    /** Resolves to true if the record was saved. A retry with the same `id` doesn't create a second record. */
    quickAdd: (id: string, values: WorkspaceValues) => {
      const record = { id, revision: 1, updatedAt: new Date().toISOString(), values }
      return writeAlone(
        (before) => upsertRecord(before, record),
        () => createRecord(dataset.id, record),
      )
    },
  }
}

export type DatasetRecords = ReturnType<typeof useDatasetRecords>
