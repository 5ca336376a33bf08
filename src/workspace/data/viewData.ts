import type { WorkspaceDataset, WorkspaceRecord, WorkspaceValues } from '@/services/workspaceRecords'
import type { WorkspaceSkin } from '../spec/specKinds'

/** The data that the blocks and views of an open workspace share. */
export interface WorkspaceViewData {
  datasets: readonly WorkspaceDataset[]
  skin?: WorkspaceSkin
  /**
   * The sample records of a template that the user is trying out, or an empty object in a preview. If set, nothing is
   * read from or saved to the server.
   */
  samples?: Record<string, WorkspaceValues[]>
  /** Ids of datasets that exist only in the composer's draft. */
  unsaved: readonly string[]
  shiftSampleDates: boolean
  /** The sample records that the user has changed, by dataset id. They are lost when the view is closed. */
  changedSamples?: Partial<Record<string, WorkspaceRecord[]>>
  changeSamples?: (datasetId: string, rows: WorkspaceRecord[]) => void
  /** Called when a block opens or closes a record's editor. */
  onWriting?: (isWriting: boolean) => void
}

/** A record to edit, or the dataset in which a new one is created. */
export interface RecordSelection {
  datasetId: string
  record?: WorkspaceRecord
  initialValues?: WorkspaceValues
  /** The id for the new record. If another tab has already saved a record with this id, that record is updated. */
  newId?: string
  onSaved?: () => void
}
