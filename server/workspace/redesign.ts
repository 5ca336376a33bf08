/** Changes a workspace by simple rules instead of a model. Refuses requests that it doesn't understand. */
import { badRequest } from '../http/errors.ts'
import { COMPONENT_CATALOG } from './componentCatalog.ts'
import { block, dataset, date, flag, number, status, text } from './fields.ts'
import type { Block, Dataset, Design, Field, Page, Spec } from './types.ts'

/**
 * The `mode` is compared before the prompt is matched against the other rules. `asBoard` uses
 * `pageId` if the prompt names no page.
 */
export interface DesignRequest extends Pick<Design, 'mode' | 'pageId'> {
  prompt: string
}

/**
 * `spec` is a new object or a clone, never the workspace that the caller passed in.
 */
interface Result {
  spec: Spec
  summary: string
}

/**
 * `newPage` has to understand the text inside the outer marks, because refusals suggest it: 跑步
 * becomes the page, with a date, 公里数 as `title` and 感受 as `text_2`.
 */
const EXAMPLE = '「加一页『跑步』，记录公里数和感受」'

/**
 * Returns the workspace that a request starts from. If there is none, or its pages have no content, this is a new one
 * without pages.
 */
export const startingSpec = (base: Spec | undefined): Spec =>
  base?.pages.some(({ blocks, growthChart }) => blocks.length || growthChart) ? base : emptySpec('我的工作台')

/**
 * Tries the rules in a fixed order, and the first match wins, so a prompt leads to one kind of
 * change. Growth analysis comes before the check for a new workspace, because a workspace whose
 * pages are empty can still have the growth dataset.
 */
export function redesign(base: Spec | undefined, request: DesignRequest): Result {
  const { prompt } = request
  const isNew = !startingSpec(base).pages.length
  if (request.mode === 'growth-analysis') return growthAnalysis(base, prompt)
  if (isNew || /搭(一?个|建)|从头/.test(prompt)) return newWorkspace(prompt)
  // The functions below change the workspace in place. With a clone, a refusal halfway leaves
  // `base` as it was. `base` is defined here, since a missing one counts as new.
  const spec = structuredClone(base!)
  // Removal goes before the keyword rules. Otherwise, 删掉「看板」页 would turn a page into a board.
  const unwanted = UNWANTED_PAGE.exec(prompt)?.[1]
  if (unwanted) return withoutPage(spec, unwanted)
  if (/看板/.test(prompt)) return asBoard(spec, request)
  if (/概览|总览/.test(prompt)) return asOverview(spec)
  const page = newPage(spec, prompt)
  if (page) return { spec, summary: `新增「${page.label}」页` }
  throw badRequest(`没听懂要改什么，试试${EXAMPLE}或「把当前页改成看板」，也可以打开组件库自己拼`)
}

/** Matches a request to remove a page, but not "删掉「复盘」页的备注". */
const UNWANTED_PAGE = /(?:去掉|删掉|删除)[「『“"]([^」』”"]+)[」』”"]页?(?=$|[\s，。,；;！!])/

/**
 * Removes a page, but not its datasets. Otherwise, the next new page could get their ids, and would show the old
 * records.
 */
function withoutPage(spec: Spec, label: string): Result {
  const page = spec.pages.find((each) => each.label === label)
  if (!page) throw badRequest(`没有找到「${label}」页，看看页签上的名字`)
  // Without pages, the workspace would count as new, and the next request would start it from
  // scratch.
  if (spec.pages.length === 1) throw badRequest('这是最后一页，先加一页再去掉它')
  spec.pages.splice(spec.pages.indexOf(page), 1)
  return { spec, summary: `去掉「${label}」页` }
}

const emptySpec = (title: string): Spec => ({ schemaVersion: 1, title, datasets: [], pages: [] })

/**
 * Tries `base` itself, then counts up from 2: if `records` and `records_2` are taken, the result
 * is `records_3`.
 */
function unusedId(base: string, taken: { id: string }[]): string {
  const isTaken = (id: string) => taken.some((item) => item.id === id)
  let id = base
  for (let count = 2; isTaken(id); count += 1) id = `${base}_${count}`
  return id
}

interface NewPage {
  label: string
  /** The name of the page's dataset. By default, it is `label`. */
  name?: string
  fields: Field[]
  types?: string[]
}

/**
 * As JSON, field lists can be compared by content. The order of the fields counts too, and a
 * dataset that got a status field from `asBoard` no longer equals its catalogue entry, so it isn't
 * removed.
 */
const CATALOG_FIELDS = COMPONENT_CATALOG.functions.map((part) => JSON.stringify(part.fields))

/**
 * Removes a dataset that no page shows, if it came from the catalogue. The server keeps its records, for when the user
 * adds the component again.
 */
function removeUnusedDataset({ pages, datasets }: Spec): void {
  const shown = pages.flatMap(({ blocks }) => blocks.map(({ datasetId }) => datasetId))
  const spare = datasets.findIndex(
    ({ id, fields }) => !shown.includes(id) && CATALOG_FIELDS.includes(JSON.stringify(fields)),
  )
  if (spare < 0) throw badRequest('数据集最多 12 个，先删掉不用的组件再添加')
  datasets.splice(spare, 1)
}

/**
 * The page limit is checked first, so that a refused page doesn't cost the workspace a dataset. At
 * 12 datasets, one that is unused has to go before the new one is added.
 */
function addPage(spec: Spec, { label, name = label, fields, types = ['list'] }: NewPage): Page {
  if (spec.pages.length >= 8) throw badRequest('最多 8 个二级页面，先去掉一个再加')
  if (spec.datasets.length >= 12) removeUnusedDataset(spec)
  const data: Dataset = dataset(unusedId('records', spec.datasets), name, fields)
  // The label is cut to six code points, which doesn't split a surrogate pair. The dataset keeps
  // the uncut `name`.
  const page = {
    id: unusedId('page', spec.pages),
    label: Array.from(label).slice(0, 6).join(''),
    blocks: [] as Block[],
  }
  page.blocks = types.map((type) => block(type, data.id, type === 'stats' ? '完成情况' : name))
  spec.datasets.push(data)
  spec.pages.push(page)
  return page
}

const READING_STATES = ['想读', '在读', '读完']

/**
 * The first group of words that matches decides: a prompt with both 书 and 学习 gives the reading
 * workspace. In the last branch, `newPage` adds its page to `spec` directly, so its result just
 * tells whether it understood the prompt.
 */
function newWorkspace(prompt: string): Result {
  const spec = emptySpec('我的工作台')
  if (/书|阅读/.test(prompt)) {
    spec.title = '读书工作台'
    const book = [text('title', '书名'), status('status', '进度', READING_STATES), text('author', '作者')]
    addPage(spec, {
      label: '书单',
      fields: [...book, number('pages', '读到（页）'), text('note', '备注')],
      types: ['board'],
    })
    addPage(spec, {
      label: '摘录',
      fields: [text('title', '书名'), text('note', '摘录'), date('date', '日期')],
    })
  } else if (/学习|复习|错题/.test(prompt)) {
    spec.title = '学习工作台'
    const task = [text('title', '任务'), date('date', '日期'), text('note', '备注'), flag('done', '完成')]
    addPage(spec, { label: '今日计划', fields: task, types: ['stats', 'list'] })
    addPage(spec, {
      label: '学习进度',
      fields: [text('title', '章节'), number('coverage', '完成度（%）'), date('date', '日期')],
      types: ['chart', 'list'],
    })
    addPage(spec, {
      label: '错题回顾',
      fields: [text('title', '题目'), text('cause', '错因'), date('date', '重做'), flag('done', '已掌握')],
    })
  } else if (!newPage(spec, prompt)) throw badRequest(`没听懂要搭什么，试试${EXAMPLE}，也可以选个模板，或者用组件拼装`)
  return { spec, summary: `搭好「${spec.title}」` }
}

const PAGE_NAME = /[「『“"]([^」』”"]{2,12})[」』”"]/

/** The page that is requested by a text such as "加一页「周复盘」，记录成果、卡点和下一步". */
function newPage(spec: Spec, prompt: string): Page | undefined {
  const name =
    PAGE_NAME.exec(prompt)?.[1] ?? /[加搭]一?[个页]([\p{Script=Han}\w]{2,6}?)(?:页|工作台|，|,|。|$)/u.exec(prompt)?.[1]
  // "给「需求」页加一个截止日期" adds no page.
  if (!name || !/[加新搭建]/.test(prompt.slice(0, prompt.indexOf(name)))) return undefined
  // Searches after the name, so that a 记 within the name isn't taken for the verb. From
  // 加一页「周复盘」，记录成果、卡点和下一步 it gets 成果、卡点和下一步, which gives three labels. Without 记, there are none.
  const asked = /记录?(?:下|录)?([^。；]*)/.exec(prompt.slice(prompt.indexOf(name) + name.length))?.[1] ?? ''
  const labels = asked
    .split(/[、，,]|和/)
    .map((label) => label.replace(/^(本周|遇到的|喜欢的|要)|[」』”"]/g, '').trim())
    .filter((label) => label.length > 0 && label.length <= 8)
  const noted = /复盘/.test(name) && !labels.length ? ['成果', '卡点', '下一步'] : labels
  // Ids come from the position, `title` and then `text_2` to `text_8`, so two equal labels still
  // get different ids.
  const fields = noted.slice(0, 8).map((label, at) => text(at === 0 ? 'title' : `text_${at + 1}`, label))
  if (!fields.length) fields.push(text('title', '标题'), text('note', '备注'))
  return addPage(spec, { label: name, fields: [date('date', '日期'), ...fields] })
}

function asBoard(spec: Spec, { prompt, pageId }: DesignRequest): Result {
  const hasList = (page: Page) => page.blocks.some(({ type }) => type === 'list')
  // Prefers the page named in the prompt, then the current page, then the first one with a list. A
  // named page without a list is refused below instead of another page being changed.
  const page =
    spec.pages.find(({ label }) => prompt.includes(`${label}页`) || prompt.includes(`「${label}」`)) ??
    spec.pages.find(({ id }) => id === pageId) ??
    spec.pages.find(hasList)
  const list = page?.blocks.find(({ type }) => type === 'list')
  const records = spec.datasets.find(({ id }) => id === list?.datasetId)
  if (!page || !list || !records) throw badRequest('这一页没有记录列表，先换到有列表的页面再改成看板')
  // For 分为想做、在做和做完三栏, this cuts off 三栏 and gives 想做, 在做 and 做完. A single lane isn't enough, so the
  // defaults replace it.
  const lanes = /分[为成]([^。，]+)/
    .exec(prompt)?.[1]
    ?.replace(/[三四两]?栏.*$/, '')
    .split(/、|和/)
  const options = lanes && lanes.length > 1 ? lanes : ['待处理', '进行中', '已完成']
  // An existing status field stays with its options, so that the values in the records still fit.
  // The id `status` may belong to a field of another type, hence `unusedId`.
  if (!records.fields.some(({ type }) => type === 'status'))
    records.fields.push(status(unusedId('status', records.fields), '状态', options))
  list.type = 'board'
  return { spec, summary: `「${page.label}」改成看板` }
}

function asOverview(spec: Spec): Result {
  const [first] = spec.pages
  // Two datasets give four blocks, and three or more give six: first the counts, then the forms.
  const shown = spec.datasets.slice(0, 3)
  if (!first || !shown.length) throw badRequest('还没有可以汇总的记录，先加一页记录')
  const overview = [
    ...shown.map(({ id, label }) => block('stats', id, label)),
    ...shown.map(({ id, label }) => block('form', id, `记${label}`)),
  ]
  // If the first page has other blocks, such as a list, it stays, and the overview becomes a new page.
  const isOverview = first.blocks.every(({ type }) => type === 'stats' || type === 'form')
  // An overview from an earlier request matches here too, so asking again rebuilds it instead of
  // adding a second one.
  if (isOverview) first.blocks = overview
  else if (spec.pages.length < 8)
    spec.pages.unshift({ id: unusedId('home', spec.pages), label: '概览', blocks: overview })
  else throw badRequest('最多 8 个二级页面，先去掉一个再加概览')
  return { spec, summary: '首页改成概览' }
}

/**
 * The first match wins. The last pattern accepts any character, so it is the default and must stay
 * last. `PERIODS` works the same way: 近三个月的头围 gives `head` and `90d`.
 */
const METRICS: [RegExp, string, string][] = [
  [/头围/, 'head', '头围'],
  [/身[长高]/, 'height', '身长'],
  [/./, 'weight', '体重'],
]
const PERIODS: [RegExp, string][] = [
  [/180|半年|六个月/, '180d'],
  [/90|三个月|一季/, '90d'],
  [/30|一个月|本月/, '30d'],
  [/./, 'all'],
]

function growthAnalysis(base: Spec | undefined, prompt: string): Result {
  // The chart depends on this exact dataset id, which the baby template also uses.
  if (!base?.datasets.some(({ id }) => id === 'baby_growth')) throw badRequest('这个工作台还没有成长测量，先加上再生成')
  const spec = structuredClone(base)
  const [, metric, name] = METRICS.find(([words]) => words.test(prompt))!
  const [, period] = PERIODS.find(([words]) => words.test(prompt))!
  const growthChart = { metric, period, style: /测量点|散点|只.{0,20}点/.test(prompt) ? 'points' : 'line' }
  const id = 'baby_growth_analysis'
  // The fixed id lets a later request change the same chart, even when the workspace already has
  // eight pages.
  const known = spec.pages.find((page) => page.id === id)
  if (known) known.growthChart = growthChart
  else if (spec.pages.length < 8) spec.pages.push({ id, label: '成长分析', blocks: [], growthChart })
  else throw badRequest('最多 8 个二级页面，先去掉一个再生成')
  return { spec, summary: `成长分析 · ${name}` }
}

/**
 * For the scene word `#damaged`: a version with an unknown component and a block without a dataset, as an older or
 * faulty worker might leave it.
 */
export function damagedVersion(base: Spec): Result {
  const spec = structuredClone(base)
  // The broken blocks need a page to stand on, so a workspace without pages gets one first.
  if (!spec.pages.length) addPage(spec, { label: '记录', fields: [text('title', '标题')] })
  spec.pages[0]!.blocks = [
    { id: 'gone', title: '旧组件', type: 'ui', ui: { component: 'Hologram', props: {} } },
    { id: 'lost', title: '没有数据的列表', type: 'list', datasetId: 'lost' },
    ...spec.pages[0]!.blocks.slice(0, 4),
  ]
  return { spec, summary: '损坏的版本' }
}
