/** Lets a model change a workspace. The model writes only the changed parts, and the rest stays. */
import { randomUUID } from 'node:crypto'
import { z } from 'zod'
import type { Model } from '../model/connectModel.ts'
import { generateJson } from '../model/generateJson.ts'
import { checkSpec, MAX_DATASETS, REQUIRED_FIELDS } from './checkSpec.ts'
import { COMPONENT_CATALOG } from './componentCatalog.ts'
import type { Dataset, Page, Spec } from './types.ts'

const functions = COMPONENT_CATALOG.functions.map(({ id, label, description }) => {
  const needs = REQUIRED_FIELDS[id]?.join('和')
  return `- ${id} ${label}：${description}${needs ? `，数据集要有${needs}` : ''}`
})
const decorations = COMPONENT_CATALOG.ui
  .filter(({ business }) => !business)
  .map(({ id, label, sampleProps }) => `- ${id} ${label}：${JSON.stringify(sampleProps)}`)

const INSTRUCTIONS = `你替用户改「岚汐记」里的工作台。工作台有几个页面，页面上的组件显示数据集里的记录，也在那里记新的。原文是它现在的样子，还没有页面就从头搭；没有页面用到的数据集是以前记的，用得上就沿用。

只回答一个 JSON，前后不要说别的。没有改动的页面和数据集不要写，它们会照旧留着。例如要一页记读书：
{
  "summary": "加了「读书」页，能记书和读了多少页",
  "datasets": [{"id": "books", "label": "读书", "fields": [
    {"id": "title", "label": "书名", "type": "text"},
    {"id": "pages", "label": "读了（页）", "type": "number"},
    {"id": "occurred_at", "label": "时间", "type": "datetime"},
    {"id": "status", "label": "进度", "type": "status", "options": ["想读", "在读", "读完"]},
    {"id": "note", "label": "感想", "type": "text"}
  ]}],
  "pages": [{"id": "reading", "label": "读书", "blocks": [
    {"type": "chart", "title": "每次读了多少页", "datasetId": "books"},
    {"type": "list", "title": "读书记录", "datasetId": "books"}
  ]}]
}

规矩：
- summary 用一句话告诉用户改了什么，有做不到的也说清楚。什么都不用改，或者完全做不到，就只写 summary。
- 用户只是说了一件要记的事，就什么都不改，请他写上页面的名称再发一次，像「跑步 5 公里」，会直接记进去。
- 改已有的页面或数据集，沿用它的 id，写出它全部的组件或字段，留下的沿用原来的 id，记录才不会丢。
- 去掉页面写 "removed": [页面 id]；换页面的顺序写 "order": [页面 id]；给工作台起名写 "title"。
- 页面名称 2 到 6 个字，每页最多 6 个组件，最多 8 页。
- 字段类型只有 text 文字、number 数字、boolean 打勾、date 日期、datetime 时间、status 状态。第一个 text 是每条记录的名字，单位写在名称后面的括号里。记发生过的事，时间的 id 用 occurred_at，会自动填上现在。
- 图和计数只看数据集的第一个 number，看板和漏斗只看第一个 status。图上每条记录一个点，不会按周或按月合计。
- 计数器和计时器一按就记一条，用自己的数据集。

显示记录的组件，list 和 board 自带新增：
${functions.join('\n')}

内容固定、不随记录变化的组件，写成 {"type": "ui", "title": "名字", "ui": {"component": "Text", "props": {…}}}，用户要才放，不编数字：
${decorations.join('\n')}`

const item = z.looseObject({ id: z.string() })
const ids = z.array(z.string()).default([])
const part = z.looseObject({ type: z.string(), datasetId: z.string().optional() }).transform((each) => ({
  id: each.datasetId ? `${each.datasetId}_${each.type}` : randomUUID(),
  title: '记录',
  ...each,
}))

const ANSWER = z.object({
  summary: z.string().min(1),
  title: z.string().optional(),
  datasets: z.array(item).default([]),
  pages: z.array(item.extend({ blocks: z.array(part).optional() })).default([]),
  removed: ids,
  order: ids,
})

type Part<T> = Partial<T> & { id: string }

/**
 * Changes items with a known id, and adds the others at the end. Whether they are complete is checked by `checkSpec`.
 */
function merge<T>(known: readonly Part<T>[], changed: readonly Part<T>[]): Part<T>[] {
  const items = new Map(known.map((each) => [each.id, each]))
  for (const each of changed) items.set(each.id, { ...items.get(each.id), ...each })
  return [...items.values()]
}

interface Wish {
  base: Spec
  /** The datasets of the live workspace. If the new version uses them again, it shows the user's existing records. */
  recorded: readonly Dataset[]
  requests: string
}

interface Written {
  /** The changed workspace. Missing if nothing was changed: `summary` then says why. */
  spec?: Spec
  summary: string
}

function applyAnswer({ base, recorded }: Wish, answer: z.output<typeof ANSWER>): Written {
  const { summary, title = base.title, removed, order, ...made } = answer
  const hasChanged = [made.datasets, made.pages, removed, order].some(({ length }) => length)
  if (!hasChanged && title === base.title) return { summary }
  const kept = merge<Page>(base.pages, made.pages).filter(({ id }) => !removed.includes(id))
  const inOrder = new Set([...order, ...kept.map(({ id }) => id)])
  const pages = [...inOrder].flatMap((id) => kept.find((page) => page.id === id) ?? [])
  const shown = pages.flatMap(({ blocks = [] }) => blocks.map(({ datasetId }) => datasetId))
  const isShown = ({ id }: { id: string }) => shown.includes(id)
  const all = merge(merge(recorded, base.datasets), made.datasets)
  const own = all.filter((each) => isShown(each) || base.datasets.some(({ id }) => id === each.id))
  const datasets = own.length > MAX_DATASETS ? own.filter(isShown) : own
  return { summary, spec: checkSpec({ schemaVersion: 1, title, datasets, pages }) }
}

export function writeSpec(model: Model, wish: Wish, stopped: AbortSignal): Promise<Written> {
  const { base, recorded, requests } = wish
  const draft = JSON.stringify({ ...base, datasets: merge(recorded, base.datasets) })
  const schema = ANSWER.transform((answer) => applyAnswer(wish, answer))
  return generateJson(model, { instructions: INSTRUCTIONS, requests, draft }, schema, stopped)
}
