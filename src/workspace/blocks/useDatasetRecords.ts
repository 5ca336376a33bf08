import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { toast } from 'sonner'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useToday } from '@/core/activity/useToday'
import { isNotFound } from '@/core/http/ApiError'
import { messageOf } from '@/core/text/messageOf'
import { useRefreshAfterChanges } from '@/localdata/queryCache/useRefreshAfterChanges'
import { workspaceApi } from '@/services/workspaceApi'
import type {
  WorkspaceDataset,
  WorkspaceRecord,
  WorkspaceRecordPage,
  WorkspaceValues,
} from '@/services/workspaceRecords'
import { createRecord } from '../records/createRecord'
import { dateFieldOf, fieldOfType, isChronological, occurredAt } from '../records/recordTexts'
import { updateRecord } from '../records/updateRecord'
import { upsertRecord } from '../records/upsertRecord'
import { fetchTodayFigures, countToday, type TodayFigures } from './todayFigures'

interface DatasetRecordsOptions {
  dataset: WorkspaceDataset
  /**
   * Shown instead of the server's records: samples in a template, and an empty list in a preview or for an unsaved
   * dataset.
   */
  localRows?: WorkspaceRecord[]
  cache: Map<string, WorkspaceRecord[]>
  /** The dataset exists only in the composer's draft, so records can't be added yet. */
  locked: boolean
  /** Called when the server doesn't know the dataset: another workspace has been published in the meantime. */
  onGone?: () => void
  /** Called after a record was written. */
  onChanged?: () => void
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

async function readPage(dataset: WorkspaceDataset, cursor?: string, signal?: AbortSignal): Promise<RecordPage> {
  if (!isChronological(dataset)) return workspaceApi.records(dataset.id, cursor, signal)
  const { items, nextCursor, summary } = await workspaceApi.searchRecords({ dataset: dataset.id, cursor }, signal)
  const count = summary.find(({ datasetId }) => datasetId === dataset.id)?.count
  return { items, nextCursor, total: count ?? items.length }
}

/** The records of one dataset, requested once for all blocks that show them. */
export function useDatasetRecords(options: DatasetRecordsOptions) {
  const { dataset, localRows, cache, locked, onGone, onChanged, countsToday } = options
  const today = useToday()
  const { canWork } = usePageActivity()
  const isLocal = localRows !== undefined
  const [changed, setChanged] = useState(localRows)
  const [page, setPage] = useState<RecordPage>()
  const [figures, setFigures] = useState<TodayFigures>()
  const [cursors, setCursors] = useState(FIRST_PAGE)
  const [error, setError] = useState('')
  /** The number of saves and reloads in progress. */
  const [running, setRunning] = useState(0)
  const request = useRef<AbortController>(undefined)
  const cursor = cursors.at(-1)
  const doneField = fieldOfType(dataset, 'boolean')

  const take = ([next, counted]: [RecordPage, TodayFigures | undefined]) => {
    setError('')
    setFigures(counted)
    // If the only record on this page was deleted, shows the page before.
    const isPast = !next.items.length && cursors.length > 1
    setPage(isPast ? undefined : next)
    if (isPast) setCursors(cursors.slice(0, -1))
  }
  const fail = (failure: unknown) => {
    setError(messageOf(failure, '记录读取失败'))
    if (isNotFound(failure)) onGone?.()
  }
  const read = () => {
    request.current?.abort()
    const { signal } = (request.current = new AbortController())
    const counting = countsToday ? fetchTodayFigures(dataset, today, signal) : undefined
    return Promise.all([readPage(dataset, cursor, signal), counting]).then(
      (answers) => !signal.aborted && take(answers),
      (failure: unknown) => !signal.aborted && fail(failure),
    )
  }
  const readNow = useEffectEvent(() => void (canWork && read()))
  const countedDay = countsToday && today
  useEffect(() => {
    if (isLocal) return
    readNow()
    return () => request.current?.abort()
  }, [isLocal, dataset.id, cursor, countedDay])
  // Another device or tab may have changed the records.
  const readAgain = { active: !isLocal, onRefresh: read }
  useRefreshOnFocus(readAgain)
  useRefreshAfterChanges(readAgain)

  /** Blocks further changes until the records are reloaded. Otherwise they would be sent with an outdated revision. */
  const whileBusy = async (work: () => Promise<unknown>) => {
    setRunning((count) => count + 1)
    await work()
    setRunning((count) => count - 1)
  }
  const keep = (rows: WorkspaceRecord[]) => {
    cache.set(dataset.id, rows)
    setChanged(rows)
    onChanged?.()
  }
  /**
   * Changes the local rows, or those on the server. The server's rows are reloaded after a failure too: if the revision
   * was outdated, every further change of that record would fail as well.
   */
  const write = async (change: (rows: WorkspaceRecord[]) => WorkspaceRecord[], send: () => Promise<unknown>) => {
    if (isLocal) return keep(change(changed ?? []))
    try {
      await send()
    } finally {
      void whileBusy(read)
      onChanged?.()
    }
  }
  /**
   * For changes made without the editor. Shows failures as a toast, which is visible wherever the user has scrolled.
   */
  const writeAlone = async (...change: Parameters<typeof write>): Promise<boolean> => {
    let isDone = false
    await whileBusy(async () => {
      try {
        await write(...change)
        isDone = true
      } catch (failure) {
        toast.error(messageOf(failure, '保存失败，请刷新后重试'))
      }
    })
    return isDone
  }

  const rows = isLocal ? (changed ?? []) : (page?.items ?? [])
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
    total: isLocal ? rows.length : (page?.total ?? 0),
    /** Today's totals. Undefined until they are loaded. */
    today: isLocal ? countToday(dataset, rows, today) : figures?.day === today ? figures : undefined,
    completed: isLocal ? rows.filter(isDone).length : page?.completed,
    error,
    /** False until the records are loaded. Before that, an empty list doesn't mean that there are none. */
    isKnown: isLocal || !!page,
    loading: !isLocal && !page && !error,
    disabled: running > 0 || locked || (!isLocal && !canWork),
    canWork,
    pageNumber: cursors.length,
    nextCursor: page?.nextCursor ?? undefined,
    goBack: () => setCursors((before) => (before.length > 1 ? before.slice(0, -1) : before)),
    goOn: (next: string) => {
      setPage(undefined)
      setCursors((before) => [...before, next])
    },
    reload: () => void whileBusy(read),

    /** Saves a record from the editor, which shows failures itself. `edited` is the record before the changes. */
    save: (record: WorkspaceRecord, changes: WorkspaceValues, edited?: WorkspaceRecord) =>
      write(
        (before) => upsertRecord(before, record),
        () => (edited ? updateRecord(dataset, edited, changes) : createRecord(dataset.id, record)),
      ),
    remove: (record: WorkspaceRecord) =>
      write(
        (before) => before.filter(({ id }) => id !== record.id),
        () => workspaceApi.removeRecord(dataset.id, record),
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
