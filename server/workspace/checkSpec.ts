/** Checks a workspace before it is stored: its limits, and that everything it refers to exists. */
import { badRequest } from '../http/errors.ts'
import { COMPONENT_CATALOG } from './componentCatalog.ts'
import type { Spec } from './types.ts'

const TYPES = ['text', 'number', 'boolean', 'date', 'datetime', 'status']
/**
 * The keys appear as they are in the message to the user. One type of a kind is enough: a
 * `datetime` field also counts as 日期字段.
 */
const KINDS = { 状态字段: ['status'], 数字字段: ['number'], 日期字段: ['date', 'datetime'] }
/** The fields without which a component shows nothing. */
export const REQUIRED_FIELDS: Partial<Record<string, (keyof typeof KINDS)[]>> = {
  board: ['状态字段'],
  funnel: ['状态字段'],
  chart: ['数字字段', '日期字段'],
  counter: ['数字字段'],
  timer: ['数字字段'],
}
export const MAX_DATASETS = 12
const MAX_TEXT_LENGTH = 200_000

/**
 * An empty array passes, so callers that need at least one item check the length themselves.
 */
const isList = (value: unknown): value is object[] =>
  Array.isArray(value) && value.every((item) => typeof item === 'object' && item !== null)
const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''
/**
 * Ids must be non-empty strings and differ within this one list; the same block id may occur on
 * two pages.
 */
const areDistinct = (items: { id?: unknown }[]) =>
  items.every(({ id }) => isText(id)) && new Set(items.map(({ id }) => id)).size === items.length

/**
 * Throws at the first fault and otherwise returns the very object it was given, not a copy.
 */
export function checkSpec(value: unknown): Spec {
  const spec = value as Spec
  const refuse = (isWrong: boolean, message: string) => {
    if (isWrong) throw badRequest(message)
  }
  // Has to come first: the lines below read `pages` and `datasets` without asking whether they are
  // there.
  refuse(
    typeof value !== 'object' || value === null || !isList(spec.pages) || !isList(spec.datasets),
    '工作台格式不正确',
  )
  refuse(spec.schemaVersion !== 1 || !isText(spec.title), '工作台格式不正确')
  refuse(JSON.stringify(spec).length > MAX_TEXT_LENGTH, '工作台内容太多，先删掉一些组件')
  refuse(!spec.pages.length || spec.pages.length > 8, '工作台要有 1 到 8 个页面')
  refuse(spec.datasets.length > MAX_DATASETS, `数据集最多 ${MAX_DATASETS} 个，先删掉不用的组件再添加`)
  refuse(!areDistinct(spec.pages) || !areDistinct(spec.datasets), '页面或数据集的编号重复')
  for (const { label, fields } of spec.datasets) {
    refuse(!isText(label) || !isList(fields) || !fields.length || !areDistinct(fields), '数据集缺少字段')
    refuse(
      fields.some((field) => !isText(field.label) || !TYPES.includes(field.type)),
      `「${label}」里有不认识的字段`,
    )
    const isBare = fields.some(({ type, options }) => type === 'status' && !(Array.isArray(options) && options.length))
    refuse(isBare, `「${label}」的状态字段缺少选项`)
  }
  for (const { label, blocks } of spec.pages) {
    // `Array.from` counts an emoji such as 😀 as one character, where `length` would count two.
    refuse(!isText(label) || Array.from(label).length > 6, `页面名称要 2 到 6 个字，「${label}」不行`)
    refuse(!isList(blocks) || !areDistinct(blocks), `「${label}」里的组件编号重复`)
    refuse(blocks.length > 6, '每页最多 6 个组件，先删掉不用的再添加')
    for (const { type, title, datasetId, ui } of blocks) {
      // A `ui` block is looked up by its component's name, any other by its type. Without
      // `ui.component` the name is `undefined`, which matches nothing and is refused.
      const [known, name] = type === 'ui' ? [COMPONENT_CATALOG.ui, ui?.component] : [COMPONENT_CATALOG.functions, type]
      refuse(!known.some(({ id }) => id === name), `「${label}」里有不认识的组件「${name}」`)
      const dataset = spec.datasets.find(({ id }) => id === datasetId)
      refuse(type !== 'ui' && !dataset, `「${label}」里有组件缺少数据`)
      // Finds the first kind that is missing: a `chart` over text fields alone is told of 数字字段,
      // not yet of 日期字段. Types without an entry need nothing.
      const lack = REQUIRED_FIELDS[type]?.find(
        (kind) => !dataset?.fields.some((field) => KINDS[kind].includes(field.type)),
      )
      refuse(!!lack, `「${title}」的数据里缺少${lack}`)
    }
  }
  return spec
}
