import type { WorkspacePage, WorkspaceSpec } from '@/services/workspaceRecords'

export const GROWTH_PAGE_ID = 'baby_growth_analysis'
export const GROWTH_DATASET_ID = 'baby_growth'
export const BABY_TODAY_PAGE_ID = 'baby_today'
export const BABY_DEVELOPMENT_PAGE_ID = 'baby_development'
/** The `mode` of generation requests for the growth analysis, also used in the editor's address. */
export const GROWTH_ANALYSIS_MODE = 'growth-analysis'

export type WorkspaceSkin = 'baby' | 'teacher' | 'study' | 'product' | 'developer' | 'opc'

const OVERVIEW_SKINS: Partial<Record<string, WorkspaceSkin>> = {
  teacher_overview: 'teacher',
  study_overview: 'study',
  product_overview: 'product',
  developer_overview: 'developer',
  opc_overview: 'opc',
}

const OVERVIEW_PAGE_IDS = Object.keys(OVERVIEW_SKINS)

const isOverviewPageId = (id: string): boolean => OVERVIEW_PAGE_IDS.includes(id)

/** Overview pages are shown as a day view instead of block by block. */
export const isOverviewPage = ({ id, blocks }: WorkspacePage): boolean =>
  isOverviewPageId(id) && blocks.length > 0 && blocks.every(({ type }) => type === 'stats' || type === 'form')

export const isBabyWorkspace = ({ pages }: WorkspaceSpec): boolean => pages.some(({ id }) => id === BABY_TODAY_PAGE_ID)

/** If a workspace has no overview page, but all three pages of one row, it gets the skin of that row. */
const LIST_GROUPS: [WorkspaceSkin, string[]][] = [
  ['teacher', ['classes', 'lessons', 'homework']],
  ['study', ['plan', 'progress', 'mistakes']],
  ['product', ['requirements', 'iteration', 'feedback']],
  ['developer', ['development', 'bugs', 'notes']],
]

export function deriveWorkspaceSkin(spec: WorkspaceSpec): WorkspaceSkin | undefined {
  if (isBabyWorkspace(spec)) return 'baby'
  const overview = spec.pages.find(isOverviewPage)
  if (overview) return OVERVIEW_SKINS[overview.id]
  const hasOwnList = (pageId: string) =>
    spec.pages.some(
      ({ id, blocks }) => id === pageId && blocks.some((block) => block.datasetId === id && block.id === `${id}_list`),
    )
  const complete = LIST_GROUPS.filter(([, ids]) => ids.every(hasOwnList))
  return complete.length === 1 ? complete[0]![0] : undefined
}

export function supportsGrowthAnalysis({ datasets, pages }: WorkspaceSpec): boolean {
  const fields = datasets.find(({ id }) => id === GROWTH_DATASET_ID)?.fields ?? []
  const has = (id: string, type: string) => fields.some((field) => field.id === id && field.type === type)
  return (
    has('occurred_at', 'datetime') &&
    ['weight', 'height', 'head'].every((id) => has(id, 'number')) &&
    (pages.length < 8 || pages.some(({ id }) => id === GROWTH_PAGE_ID))
  )
}
