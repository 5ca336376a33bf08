/** What the server keeps of a user's own workspace. */

export type WorkspaceFieldType = 'text' | 'number' | 'boolean' | 'date' | 'datetime' | 'status'

export interface WorkspaceField {
  id: string
  /** May end with a unit in parentheses. */
  label: string
  type: WorkspaceFieldType
  /** Of a status; the first is the default. */
  options?: string[]
}

export interface WorkspaceDataset {
  id: string
  label: string
  fields: WorkspaceField[]
}

export type WorkspaceBlockType = 'list' | 'board' | 'funnel' | 'stats' | 'form' | 'counter' | 'timer' | 'chart' | 'ui'

export interface WorkspaceBlock {
  id: string
  title: string
  /** Newer versions may know types that this app draws as a list. */
  type: WorkspaceBlockType | (string & {})
  /** Every type but "ui" shows the records of a dataset. */
  datasetId?: string
  ui?: { component: string; props?: Record<string, unknown> }
}

export interface GrowthChartSpec {
  metric: string
  period: string
  /** "line" joins the points. */
  style: string
}

export interface WorkspacePage {
  id: string
  label: string
  blocks: WorkspaceBlock[]
  /** The page shows this in place of its blocks. */
  growthChart?: GrowthChartSpec
  style?: string
}

export interface WorkspaceSpec {
  schemaVersion: number
  title: string
  datasets: WorkspaceDataset[]
  pages: WorkspacePage[]
}

/** An emptied field holds the empty text. */
export type WorkspaceValue = string | number | boolean | null | undefined

/** By the ids of the fields; any may be missing. */
export type WorkspaceValues = Record<string, WorkspaceValue>

export interface WorkspaceRecord {
  id: string
  /** Goes back with every change, so that the server can refuse one of an older state. */
  revision: number
  updatedAt: string
  values: WorkspaceValues
}

export interface WorkspaceSearchRecord extends WorkspaceRecord {
  datasetId: string
  occurredAt: string
}

export interface WorkspaceVersion {
  id: string
  spec: WorkspaceSpec
  /** "template", "ai", or a word of its own. */
  source: string
  summary: string
  createdAt: string
}

export type WorkspaceVersionEntry = Omit<WorkspaceVersion, 'spec'>

export interface WorkspaceTemplate {
  id: string
  spec: WorkspaceSpec
  description: string
  /** By dataset. */
  samples: Record<string, WorkspaceValues[]>
}

export interface CatalogFunction {
  id: string
  label: string
  description: string
  blockType: WorkspaceBlockType
  blockTitle: string
  datasetLabel: string
  /** Of the dataset that is made when none on the page fits. */
  fields: WorkspaceField[]
}

export interface CatalogUiComponent {
  id: string
  label: string
  description: string
  category: string
  /** Works only inside the assistant's replies. */
  business: boolean
  variants: { id: string; label: string; props: Record<string, unknown> }[]
  sampleProps: Record<string, unknown>
}

export interface WorkspaceComponentCatalog {
  functions: CatalogFunction[]
  ui: CatalogUiComponent[]
}

/** A request to the assistant that becomes a new version. */
export interface WorkspaceGeneration {
  id: string
  createdAt?: string
  status: string
  /** The state of the cloud task while the request is queued. */
  executionStatus?: string
  progress?: number
  currentStep?: string
  error?: string
  prompt: string
  /** Absent for a workspace that is built from nothing. */
  baseVersionId?: string
  versionId?: string
  /** Of the new version: what was changed, and what couldn't be. */
  summary?: string
  mode?: string
  conversationId?: string
  jobId?: string
}

export interface WorkspaceGenerationRequest {
  requestId: string
  prompt: string
  baseVersionId?: string
  mode?: string
  pageId?: string
}

export interface WorkspaceState {
  id: string
  /** What the user sees now; null before there is anything. */
  active: WorkspaceVersion | null
  /** The newest first. */
  generations: WorkspaceGeneration[]
}

export interface WorkspaceRecordPage {
  items: WorkspaceRecord[]
  nextCursor: string | null
  total: number
  completed: number
}

export interface WorkspaceRecordQuery {
  dataset?: string
  /** Words; a record must have them all. */
  q?: string
  baby?: string
  /** Moments: `from` belongs to the range, `to` does not. */
  from?: string
  to?: string
  cursor?: string
}

export interface WorkspaceSearchSummary {
  datasetId: string
  count: number
  amount: number
  minutes: number
}

export interface WorkspaceSearchResult {
  items: WorkspaceSearchRecord[]
  summary: WorkspaceSearchSummary[]
  nextCursor: string | null
}
