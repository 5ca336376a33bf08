/** The data of the user's workspace, as the server sends and receives them. */

export type WorkspaceFieldType = 'text' | 'number' | 'boolean' | 'date' | 'datetime' | 'status'

export interface WorkspaceField {
  id: string
  /** May end with a unit in parentheses. */
  label: string
  type: WorkspaceFieldType
  /** The options of a "status" field. The first one is the default. */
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
  /** Newer servers may send unknown types. The app shows them as a list. */
  type: WorkspaceBlockType | (string & {})
  /** The dataset whose records the block shows. Not used by the type "ui". */
  datasetId?: string
  ui?: { component: string; props?: Record<string, unknown> }
}

export interface GrowthChartSpec {
  metric: string
  period: string
  /** "line" joins the points of the chart by a line. */
  style: string
}

export interface WorkspacePage {
  id: string
  label: string
  blocks: WorkspaceBlock[]
  /** If set, the page shows this chart instead of its blocks. */
  growthChart?: GrowthChartSpec
  style?: string
}

export interface WorkspaceSpec {
  schemaVersion: number
  title: string
  datasets: WorkspaceDataset[]
  pages: WorkspacePage[]
}

/** A cleared field contains an empty string. */
export type WorkspaceValue = string | number | boolean | null | undefined

/** Values by field id. Any of them may be missing. */
export type WorkspaceValues = Record<string, WorkspaceValue>

export interface WorkspaceRecord {
  id: string
  /** Sent with every change, so that the server can refuse changes of an outdated record. */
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
  /** "template", "ai", or another value. */
  source: string
  summary: string
  createdAt: string
}

export type WorkspaceVersionEntry = Omit<WorkspaceVersion, 'spec'>

export interface WorkspaceTemplate {
  id: string
  spec: WorkspaceSpec
  description: string
  /** Sample records, by dataset. */
  samples: Record<string, WorkspaceValues[]>
}

export interface CatalogFunction {
  id: string
  label: string
  description: string
  blockType: WorkspaceBlockType
  blockTitle: string
  datasetLabel: string
  /** If the page has no suitable dataset for the component, a new one with these fields is created. */
  fields: WorkspaceField[]
}

export interface CatalogUiComponent {
  id: string
  label: string
  description: string
  category: string
  /** The component works only in the assistant's replies, so the user can't add it to a page. */
  business: boolean
  variants: { id: string; label: string; props: Record<string, unknown> }[]
  sampleProps: Record<string, unknown>
}

export interface WorkspaceComponentCatalog {
  functions: CatalogFunction[]
  ui: CatalogUiComponent[]
}

/** A request to the assistant to create a new version of the workspace. */
export interface WorkspaceGeneration {
  id: string
  createdAt?: string
  status: string
  /** The state of the cloud task that carries out the request. It is shown while `status` is "queued". */
  executionStatus?: string
  progress?: number
  currentStep?: string
  error?: string
  prompt: string
  /** Absent for a workspace that is created from scratch. */
  baseVersionId?: string
  versionId?: string
  /** What was changed in the new version, and what couldn't be changed. */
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
  /** The version that the user sees; null if there is none yet. */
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
  /** Search words. A record must contain all of them. */
  q?: string
  baby?: string
  /** ISO times. `from` is included, `to` is not. */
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
