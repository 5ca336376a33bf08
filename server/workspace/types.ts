/** A workspace as the app shows it: pages that consist of blocks, such as a list or a chart of the user's records. */
import type { Fields } from '../storage/RecordStore.ts'

export interface Field {
  id: string
  label: string
  type: 'text' | 'number' | 'boolean' | 'date' | 'datetime' | 'status'
  /** The choices of a status. For a text, words that are often written there. */
  options?: string[]
}

export interface Dataset {
  id: string
  label: string
  fields: Field[]
}

export interface Block {
  id: string
  title: string
  type: string
  datasetId?: string
  ui?: { component: string; props?: Fields }
}

export interface Page {
  id: string
  label: string
  blocks: Block[]
  growthChart?: { metric: string; period: string; style: string }
  style?: string
}

export interface Spec {
  schemaVersion: number
  title: string
  datasets: Dataset[]
  pages: Page[]
}

/** What a request to change the workspace is based on. */
export interface Design {
  /** The version to change. Missing for a new workspace. */
  baseVersionId?: string
  /** The request is about the live workspace, which the user may change again before the request is carried out. */
  isAboutLive?: boolean
  /** "growth-analysis" if the request asks for a chart of a baby's growth. Missing for all other changes. */
  mode?: string
  /** The page that the user was looking at. */
  pageId?: string
}

export interface Template {
  id: string
  description: string
  spec: Spec
  /**
   * Sample records for the preview, by dataset. Their dates are around 15 January 2026, which the app treats as today
   * in the preview.
   */
  samples: Record<string, Fields[]>
}
