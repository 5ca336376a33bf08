import { useState } from 'react'
import { isNotFound } from '@/core/http/ApiError'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecord, WorkspaceValues } from '@/services/workspaceRecords'
import { sampleRows } from '../data/sampleRows'
import type { RecordSelection, WorkspaceViewData } from '../data/viewData'
import { createRecord } from '../records/createRecord'
import { updateRecord } from '../records/updateRecord'
import { upsertRecord } from '../records/upsertRecord'
import { WorkspaceRecordEditor } from '../records/WorkspaceRecordEditor'

interface RecordEditorHostProps {
  data: WorkspaceViewData
  selection: RecordSelection
  onSaved: () => void
  /** The records on view may be older than the server's. */
  onFailed: () => void
  onClose: () => void
}

/** What the user has put into a new record, beyond what the form began with. */
const writtenIn = (values: WorkspaceValues, initial: WorkspaceValues = {}): WorkspaceValues =>
  Object.fromEntries(Object.entries(values).filter(([field, value]) => (value || '') !== (initial[field] || '')))

/** Opens a record from a day view or the search. */
export function RecordEditorHost({ data, selection, onSaved, onFailed, onClose }: RecordEditorHostProps) {
  const { datasetId, record, initialValues, newId } = selection
  // Another device may take the dataset away while a record is written: what was typed stays in view.
  const [dataset] = useState(() => data.datasets.find(({ id }) => id === datasetId))
  if (!dataset) return null
  const change = async (rows: (before: WorkspaceRecord[]) => WorkspaceRecord[], send: () => Promise<unknown>) => {
    if (data.samples) data.cache.set(datasetId, rows(sampleRows(data, datasetId)))
    else
      await send().catch((failure: unknown) => {
        // Where only the answer was lost it is there: who doesn't see it would write it down again.
        onFailed()
        if (isNotFound(failure)) data.onGone?.()
        throw failure
      })
    onSaved()
  }
  return (
    <WorkspaceRecordEditor
      dataset={dataset}
      record={record}
      initialValues={initialValues}
      newId={newId}
      onClose={onClose}
      onSave={(changed) =>
        change(
          (rows) => upsertRecord(rows, changed),
          () =>
            record
              ? updateRecord(datasetId, changed, changed.values)
              : createRecord(datasetId, changed, newId ? writtenIn(changed.values, initialValues) : undefined),
        )
      }
      onDelete={(removed) =>
        change(
          (rows) => rows.filter(({ id }) => id !== removed.id),
          () => workspaceApi.removeRecord(datasetId, removed),
        )
      }
    />
  )
}
