import type { WorkspaceDataset, WorkspaceRecord, WorkspaceValues } from '@/services/workspaceRecords'
import type { WorkspaceSkin } from '../spec/specKinds'

/** What the blocks and views of a shown workspace work with. */
export interface WorkspaceViewData {
  datasets: readonly WorkspaceDataset[]
  skin?: WorkspaceSkin
  /** The records are examples, or none, and stay on the device: in a trial and in a preview. */
  samples?: Record<string, WorkspaceValues[]>
  /** Datasets that exist only in the composer's draft. */
  unsaved: readonly string[]
  shiftSampleDates: boolean
  /** What the user changed in the examples, by dataset; it lives as long as the view. */
  cache: Map<string, WorkspaceRecord[]>
  /** A dataset is no longer there: another device has made another workspace the live one. */
  onGone?: () => void
  /** A block has written a record. */
  onChanged?: () => void
  /** A block has opened a record, or closed it. */
  onWriting?: (isWriting: boolean) => void
}

/** A record to open, or the dataset of a new one. */
export interface RecordSelection {
  datasetId: string
  record?: WorkspaceRecord
  initialValues?: WorkspaceValues
  /** Of a new record that another tab may be writing too: saved there already, it is changed. */
  newId?: string
  onSaved?: () => void
}
