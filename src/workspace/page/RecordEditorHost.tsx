import { useState } from 'react'
import type { WorkspaceRecord } from '@/services/workspaceRecords'
import { sampleRows } from '../data/sampleRows'
import type { RecordSelection, WorkspaceViewData } from '../data/viewData'
import { createRecord } from '../records/createRecord'
import { removeRecord } from '../records/removeRecord'
import { updateRecord } from '../records/updateRecord'
import { upsertRecord } from '../records/upsertRecord'
import { WorkspaceRecordEditor } from '../records/WorkspaceRecordEditor'

interface RecordEditorHostProps {
  data: WorkspaceViewData
  selection: RecordSelection
  onSaved: () => void
  onClose: () => void
}

/** Opens the editor for a record chosen in a day view or in the search. */
export function RecordEditorHost({ data, selection, onSaved, onClose }: RecordEditorHostProps) {
  const { datasetId, record, initialValues, newId } = selection
  // The dataset is kept in state. If another device removes it, the editor stays open with the typed text.
  const [dataset] = useState(() => data.datasets.find(({ id }) => id === datasetId))
  if (!dataset) return null
  const change = async (rows: (before: WorkspaceRecord[]) => WorkspaceRecord[], send: () => Promise<unknown>) => {
    if (data.samples) data.changeSamples?.(datasetId, rows(sampleRows(data, datasetId)))
    else await send()
    onSaved()
  }
  return (
    <WorkspaceRecordEditor
      dataset={dataset}
      record={record}
      initialValues={initialValues}
      newId={newId}
      onClose={onClose}
      onSave={(changed, changes) =>
        change(
          (rows) => upsertRecord(rows, changed),
          () =>
            record
              ? updateRecord(dataset, record, changes)
              : createRecord(datasetId, changed, newId ? changes : undefined),
        )
      }
      onDelete={(removed) =>
        change(
          (rows) => rows.filter(({ id }) => id !== removed.id),
          () => removeRecord(datasetId, removed),
        )
      }
    />
  )
}
