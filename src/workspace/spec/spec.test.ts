/*
 * Tests how drafts of a workspace are edited and how its kind is recognised. Drafts are built by
 * chaining the editing functions, which work on copies, so a test can branch from an earlier draft
 * or compare with it. The small catalogue parts below have predictable ids, and the expected
 * dataset and block ids follow from them. Further tables check generated ids and field labels with
 * units.
 */
import type { CatalogFunction, CatalogUiComponent, WorkspaceSpec } from '@/services/workspaceRecords'
import {
  addCatalogBlock as addPart,
  addUiBlock,
  composeSummary,
  createEmptyWorkspaceSpec,
  createPage,
  makeUniqueId,
  moveBlock,
  propsOfVariant,
  removeBlock,
} from './composeSpec'
import { parseFieldLabel } from './parseFieldLabel'
import { deriveWorkspaceSkin, isOverviewPage, supportsGrowthAnalysis } from './specKinds'

/**
 * The block type serves as the part's id, and each field's type as its id. A block made from
 * `board` is therefore called 'board', and so is the dataset created for it. The types within one
 * part must differ, or its field ids would repeat.
 */
const part = (blockType: CatalogFunction['blockType'], ...types: CatalogFunction['fields'][0]['type'][]) =>
  ({
    id: blockType,
    blockType,
    blockTitle: blockType,
    datasetLabel: '记录',
    fields: types.map((type) => ({ id: type, label: type, type })),
  }) as CatalogFunction
const list = part('list', 'text')
const board = part('board', 'text', 'status')
const counter = part('counter', 'number')
/**
 * Also decides which unused datasets may be dropped at the limit: those with exactly the fields of
 * one of these parts.
 */
const catalog = [list, board, counter]
const addCatalogBlock = (spec: WorkspaceSpec, pageId: string, added: CatalogFunction) =>
  addPart(spec, pageId, { part: added, catalog })

// Ids are lowercased and lose everything before the first letter, so '123' and '读书' both end up
// empty and become 'item'. A long base is cut to 44 characters, but to 41 before a suffix, which
// leaves room for up to '_99'.
test.each([
  ['Card', ['card', 'card_2'], 'card_3'],
  ['123', [], 'item'],
  ['读书', ['item'], 'item_2'],
  ['a'.repeat(50), [], 'a'.repeat(44)],
  ['a'.repeat(50), ['a'.repeat(44)], `${'a'.repeat(41)}_2`],
])('the id of %s beside %j is %s', (base, taken, id) => expect(makeUniqueId(base, taken)).toBe(id))

test('a new block uses a dataset of its page if that has the fields it needs', () => {
  let spec = addCatalogBlock(createEmptyWorkspaceSpec(), 'overview', list)
  // The `list` dataset has no status field, which a board needs, so the board gets a dataset of
  // its own.
  spec = addCatalogBlock(spec, 'overview', board)
  expect(spec.pages[0]!.blocks.map(({ datasetId }) => datasetId)).toEqual(['list', 'board'])
  // The trimmed name has seven characters and is cut to six.
  const page = createPage(spec, ' 计数计数计数计 ')
  expect(page.spec.pages[1]!.label).toBe('计数计数计数')
  // The second counter finds a dataset with exactly its fields on the page and shares it. Only the
  // block id needs a suffix.
  spec = addCatalogBlock(addCatalogBlock(page.spec, page.pageId, counter), page.pageId, counter)
  expect(spec.pages[1]!.blocks.map(({ id, datasetId }) => `${id} ${datasetId}`)).toEqual([
    'counter counter',
    'counter_2 counter',
  ])
  expect(composeSummary(spec)).toBe('组件拼装 · 2 页 4 个组件')
  const moved = moveBlock(spec, page.pageId, { blockId: 'counter', step: 1 })
  expect(moved.pages[1]!.blocks[0]!.id).toBe('counter_2')
  // The block is already last: its target index 2 is not below the length 2, so nothing moves.
  expect(moveBlock(moved, page.pageId, { blockId: 'counter', step: 1 })).toEqual(moved)
})

test('removing the last block of a dataset also removes the dataset, unless it is part of the live workspace', () => {
  const once = addCatalogBlock(createEmptyWorkspaceSpec(), 'overview', list)
  const twice = addCatalogBlock(once, 'overview', list)
  const without = (spec: WorkspaceSpec, blockId: string, live?: WorkspaceSpec) =>
    removeBlock(spec, 'overview', { blockId, live })
  // `list_2` still uses the dataset after the first removal, so it stays until that block goes
  // too.
  expect(without(twice, 'list').datasets).toHaveLength(1)
  expect(without(without(twice, 'list'), 'list_2').datasets).toHaveLength(0)
  // `once` is both the draft and the live workspace here, so the dataset stays although no block
  // uses it.
  expect(without(once, 'list', once).datasets).toHaveLength(1)
})

test('a counter gets its own dataset, and finds its records again after it was removed and added', () => {
  // Has the counter's number field and one more. That would do for a looser check, but a counter
  // needs exactly its own fields.
  const milk = {
    id: 'milk',
    label: '喂养',
    fields: [...counter.fields, { id: 'food', label: '', type: 'text' as const }],
  }
  const blocks = [{ id: 'milk_list', title: '', type: 'list' as const, datasetId: 'milk' }]
  const live = { ...createEmptyWorkspaceSpec(), datasets: [milk], pages: [{ id: 'p', label: '喂养', blocks }] }
  const first = addCatalogBlock(live, 'p', counter)
  const second = addCatalogBlock(first, 'p', counter)
  expect(second.pages[0]!.blocks.map(({ datasetId }) => datasetId)).toEqual(['milk', 'counter', 'counter'])

  // The live workspace contains the counter's dataset, so only the block goes and the dataset is
  // left unused.
  const removed = removeBlock(first, 'p', { blockId: 'counter', live: first })
  // Full equality shows that the old dataset is found again and that the block gets its former id,
  // which is free again.
  expect(addCatalogBlock(removed, 'p', counter)).toEqual(first)
  // The twelve datasets are the maximum, so the counter's unused dataset is replaced.
  const others = Array.from({ length: 10 }, (_, at) => ({ ...milk, id: `d${at}` }))
  // `milk`, the unused `counter` and ten more make twelve. The ten are unused as well, but their
  // fields match no catalogue part, so they may not be dropped.
  const full = { ...removed, datasets: [...removed.datasets, ...others] }
  expect(addCatalogBlock(full, 'p', board).datasets.map(({ id }) => id)).toEqual([
    'milk',
    ...others.map(({ id }) => id),
    'board',
  ])
})

test('a change beyond a limit is refused and leaves the draft unchanged', () => {
  // Applies `change` repeatedly, starting from the empty draft with its single page. `at` counts
  // from 0.
  const times = (count: number, change: (spec: WorkspaceSpec, at: number) => WorkspaceSpec) =>
    Array.from({ length: count }).reduce<WorkspaceSpec>((spec, _, at) => change(spec, at), createEmptyWorkspaceSpec())
  // All six blocks share one dataset, so the next one meets the block limit and not the dataset
  // limit.
  const fullPage = times(6, (spec) => addCatalogBlock(spec, 'overview', list))
  // A deep copy, because a second reference to the same draft would hide a change made in place.
  const before = structuredClone(fullPage)
  expect(() => addCatalogBlock(fullPage, 'overview', list)).toThrow('每页最多 6 个组件，先删掉不用的再添加')
  expect(fullPage).toEqual(before)
  // No catalogue part has a lone date field, so none of the twelve datasets can make room.
  const fullData = {
    ...fullPage,
    datasets: Array.from({ length: 12 }, (_, at) => ({ ...part('list', 'date'), id: `d${at}` })),
  }
  // The page must be empty, or the block limit would be reported before the datasets are looked
  // at.
  fullData.pages = [{ id: 'overview', label: '总览', blocks: [] }]
  expect(() => addCatalogBlock(fullData, 'overview', list)).toThrow('数据集最多 12 个，先删掉不用的组件再添加')
  // The first page and seven new ones make eight, so the ninth is refused.
  expect(() =>
    createPage(
      times(7, (spec, at) => createPage(spec, `页面${at}`).spec),
      '第九',
    ),
  ).toThrow('最多 8 个二级页面')
  expect(() => createPage(before, ' 一 ')).toThrow('给页面起个名字（2–6 个字）')
  expect(() => addCatalogBlock(before, 'gone', list)).toThrow('页面不存在，请刷新后重试')
})

test('a variant changes, adds and removes props of the sample', () => {
  const component = {
    id: 'Metric',
    label: '数字',
    sampleProps: { label: '页', hint: '今年' },
    variants: [
      { id: 'full', props: {} },
      { id: 'short', props: { hint: null, unit: '页' } },
    ],
  } as unknown as CatalogUiComponent
  // Without a variant id the first variant applies. It has no props, so the sample stays as it is.
  expect(propsOfVariant(component)).toEqual({ label: '页', hint: '今年' })
  // `hint` is null in this variant and disappears, `unit` is added and `label` stays. The block id
  // is lowercased, while `ui.component` keeps the spelling of the catalogue.
  const spec = addUiBlock(createEmptyWorkspaceSpec(), 'overview', { component, variantId: 'short' })
  expect(spec.pages[0]!.blocks[0]).toEqual({
    id: 'metric',
    title: '数字',
    type: 'ui',
    ui: { component: 'Metric', props: { label: '页', unit: '页' } },
  })
})

// Full-width and ASCII brackets both work. A unit is split off only if the bracket ends the label
// and a name precedes it, so the last two labels stay whole.
test.each([
  ['体重（kg）', { name: '体重', unit: 'kg' }],
  ['步数(步）', { name: '步数', unit: '步' }],
  ['A（B）C', { name: 'A（B）C' }],
  ['（kg）', { name: '（kg）' }],
])('%s', (label, parsed) => expect(parseFieldLabel(label)).toEqual(parsed))

/**
 * Each page gets a block named after it with the suffix `_list` and a dataset with the page's id,
 * as the recognition of list pages requires. Pages ending in `_overview` get a stats block, which
 * an overview page may contain.
 */
const pages = (...ids: string[]) => ({
  ...createEmptyWorkspaceSpec(),
  pages: ids.map((id) => ({
    id,
    label: id,
    blocks: [{ id: `${id}_list`, title: id, type: id.endsWith('_overview') ? 'stats' : 'list', datasetId: id }],
  })),
})

test('the kind of a workspace is recognised by its pages', () => {
  // The baby page wins even though an overview page comes first.
  expect(deriveWorkspaceSkin(pages('study_overview', 'baby_today'))).toBe('baby')
  expect(deriveWorkspaceSkin(pages('x', 'opc_overview'))).toBe('opc')
  expect(deriveWorkspaceSkin(pages('development', 'bugs', 'notes'))).toBe('developer')
  // The teacher and study groups are both complete, so the result is ambiguous and no skin is
  // chosen.
  expect(deriveWorkspaceSkin(pages('classes', 'lessons', 'homework', 'plan', 'progress', 'mistakes'))).toBeUndefined()
  const [overview] = pages('study_overview').pages
  expect(isOverviewPage(overview!)).toBe(true)
  // One list block among the stats is enough to stop a page from counting as an overview.
  expect(isOverviewPage({ ...overview!, blocks: [...overview!.blocks, { id: 'l', title: '', type: 'list' }] })).toBe(
    false,
  )
  // These workspaces have no datasets, so the measurements that the analysis needs are missing.
  expect(supportsGrowthAnalysis(pages('baby_today'))).toBe(false)
})
