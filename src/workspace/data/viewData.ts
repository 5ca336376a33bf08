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
  /** The user's changes to the sample records, by dataset id. They are lost when the view is closed. */
  cache: Map<string, WorkspaceRecord[]>
  /** Called when a dataset no longer exists, because another device has published another workspace. */
  onGone?: () => void
  /** Called after a block has written a record. */
  onChanged?: () => void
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
