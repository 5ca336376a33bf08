import type {
  CatalogFunction,
  CatalogUiComponent,
  WorkspaceBlock,
  WorkspaceDataset,
  WorkspaceFieldType,
  WorkspacePage,
  WorkspaceSpec,
} from '@/services/workspaceRecords'

const MAX_DATASETS = 12
export const MAX_PAGES = 8
export const MAX_BLOCKS_PER_PAGE = 6
export const MAX_PAGE_LABEL_LENGTH = 6

export const createEmptyWorkspaceSpec = (): WorkspaceSpec => ({
  schemaVersion: 1,
  title: '我的工作台',
  datasets: [],
  pages: [{ id: 'overview', label: '总览', blocks: [] }],
})

export function makeUniqueId(base: string, takenIds: readonly string[]): string {
  const id =
    base
      .toLowerCase()
      .replace(/[^a-z\d_-]/g, '')
      .replace(/^[^a-z]+/, '')
      .slice(0, 44) || 'item'
  if (!takenIds.includes(id)) return id
  let count = 2
  while (takenIds.includes(`${id.slice(0, 41)}_${count}`)) count += 1
  return `${id.slice(0, 41)}_${count}`
}

const idsOf = (items: readonly { id: string }[]): string[] => items.map(({ id }) => id)

/** Applies `change` to a copy, so that an error leaves the draft unchanged. */
function changePage(spec: WorkspaceSpec, pageId: string, change: (page: WorkspacePage, copy: WorkspaceSpec) => void) {
  const copy = structuredClone(spec)
  const page = copy.pages.find(({ id }) => id === pageId)
  if (!page) throw new Error('页面不存在，请刷新后重试')
  change(page, copy)
  return copy
}

function addBlock(page: WorkspacePage, base: string, block: Omit<WorkspaceBlock, 'id'>): void {
  page.blocks.push({ id: makeUniqueId(base, idsOf(page.blocks)), ...block })
}

function refuseFullPage({ blocks }: WorkspacePage): void {
  if (blocks.length >= MAX_BLOCKS_PER_PAGE) throw new Error('每页最多 6 个组件，先删掉不用的再添加')
}

/** The field types that a block type needs. The dataset must have at least one type of each inner list. */
const NEEDS: Partial<Record<string, readonly (readonly WorkspaceFieldType[])[]>> = {
  board: [['status']],
  funnel: [['status']],
  chart: [['number'], ['date', 'datetime']],
}

const shapeOf = ({ fields }: Pick<WorkspaceDataset, 'fields'>): string =>
  JSON.stringify(fields.map(({ id, type, options }) => [id, type, options]))

const hasFieldsOf = (dataset: WorkspaceDataset, part: CatalogFunction): boolean => shapeOf(dataset) === shapeOf(part)

/**
 * Counters and timers save records without a form, so they need a dataset with exactly their own fields. In a feeding
 * dataset, for example, each click would be saved as 1 mL of milk.
 */
const isSuitableFor = (dataset: WorkspaceDataset, part: CatalogFunction): boolean =>
  part.blockType === 'counter' || part.blockType === 'timer'
    ? hasFieldsOf(dataset, part)
    : (NEEDS[part.blockType] ?? []).every((types) => dataset.fields.some(({ type }) => types.includes(type)))

/**
 * If the workspace already has the maximum number of datasets, removes an unused one that came from the catalogue. The
 * server keeps its records.
 */
function makeRoom(spec: WorkspaceSpec, unused: readonly WorkspaceDataset[], catalog: readonly CatalogFunction[]): void {
  if (spec.datasets.length < MAX_DATASETS) return
  const spare = unused.find((dataset) => catalog.some((part) => hasFieldsOf(dataset, part)))
  if (!spare) throw new Error('数据集最多 12 个，先删掉不用的组件再添加')
  spec.datasets.splice(spec.datasets.indexOf(spare), 1)
}

export const addCatalogBlock = (
  spec: WorkspaceSpec,
  pageId: string,
  { part, catalog }: { part: CatalogFunction; catalog: readonly CatalogFunction[] },
): WorkspaceSpec =>
  changePage(spec, pageId, (page, copy) => {
    refuseFullPage(page)
    const datasetsOf = ({ blocks }: WorkspacePage) =>
      blocks.flatMap(({ datasetId }) => copy.datasets.filter(({ id }) => id === datasetId))
    const used = copy.pages.flatMap(datasetsOf)
    const unused = copy.datasets.filter((each) => !used.includes(each))
    let dataset =
      datasetsOf(page).find((each) => isSuitableFor(each, part)) ??
      // A component that was removed and is added again gets its old dataset, and so its old records.
      unused.find((each) => hasFieldsOf(each, part))
    if (!dataset) {
      makeRoom(copy, unused, catalog)
      dataset = {
        id: makeUniqueId(part.id, idsOf(copy.datasets)),
        label: part.datasetLabel,
        fields: structuredClone(part.fields),
      }
      copy.datasets.push(dataset)
    }
    addBlock(page, part.id, { title: part.blockTitle, type: part.blockType, datasetId: dataset.id })
  })

/** The props of a component's variant, by default the first one. A prop that the variant sets to null is removed. */
export function propsOfVariant({ sampleProps, variants }: CatalogUiComponent, variantId?: string) {
  const variant = variants.find(({ id }) => id === variantId) ?? variants[0]
  const props = structuredClone({ ...sampleProps, ...variant?.props })
  return Object.fromEntries(
    Object.entries(props).filter(([key, value]) => value !== null || !(key in (variant?.props ?? {}))),
  )
}

export const addUiBlock = (
  spec: WorkspaceSpec,
  pageId: string,
  { component, variantId }: { component: CatalogUiComponent; variantId?: string },
): WorkspaceSpec =>
  changePage(spec, pageId, (page) => {
    refuseFullPage(page)
    const { id, label } = component
    addBlock(page, id, { title: label, type: 'ui', ui: { component: id, props: propsOfVariant(component, variantId) } })
  })

/**
 * Also removes the block's dataset if no other block uses it. A dataset of the published workspace stays, because the
 * user may have records in it.
 */
export const removeBlock = (
  spec: WorkspaceSpec,
  pageId: string,
  { blockId, live }: { blockId: string; live?: WorkspaceSpec },
): WorkspaceSpec =>
  changePage(spec, pageId, (page, copy) => {
    const datasetId = page.blocks.find(({ id }) => id === blockId)?.datasetId
    page.blocks = page.blocks.filter(({ id }) => id !== blockId)
    const isUsed = copy.pages.some(({ blocks }) => blocks.some((block) => block.datasetId === datasetId))
    const isLive = live?.datasets.some(({ id }) => id === datasetId)
    if (!isUsed && !isLive) copy.datasets = copy.datasets.filter(({ id }) => id !== datasetId)
  })

export const moveBlock = (
  spec: WorkspaceSpec,
  pageId: string,
  { blockId, step }: { blockId: string; step: -1 | 1 },
): WorkspaceSpec =>
  changePage(spec, pageId, ({ blocks }) => {
    const from = blocks.findIndex(({ id }) => id === blockId)
    const to = from + step
    if (from >= 0 && to >= 0 && to < blocks.length) blocks.splice(to, 0, ...blocks.splice(from, 1))
  })

export function createPage(spec: WorkspaceSpec, name: string): { spec: WorkspaceSpec; pageId: string } {
  if (spec.pages.length >= MAX_PAGES) throw new Error('最多 8 个二级页面')
  const label = Array.from(name.trim()).slice(0, MAX_PAGE_LABEL_LENGTH).join('')
  if (Array.from(label).length < 2) throw new Error('给页面起个名字（2–6 个字）')
  const pageId = makeUniqueId(`page_${spec.pages.length + 1}`, idsOf(spec.pages))
  const copy = structuredClone(spec)
  copy.pages.push({ id: pageId, label, blocks: [] })
  return { spec: copy, pageId }
}

export const hasContent = ({ pages }: WorkspaceSpec): boolean =>
  pages.some(({ blocks, growthChart }) => blocks.length > 0 || growthChart)

export function composeSummary({ pages }: WorkspaceSpec): string {
  const blocks = pages.reduce((count, page) => count + page.blocks.length, 0)
  return `组件拼装 · ${pages.length} 页 ${blocks} 个组件`
}
