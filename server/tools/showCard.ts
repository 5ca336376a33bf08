/** The tool with which a model adds a chart, a table, a timeline, a choice or the like to its answer. */
import { z } from 'zod'
import { ChatChoiceProps } from '../../src/chat/cards/genui/catalog/chatPropsSchemas.ts'
import { cardBlock, type Element } from '../assistant/blocks.ts'
import { words } from './fields.ts'
import { tool } from './Tool.ts'

const option = ChatChoiceProps.shape.options.element

/** Models also write numbers and, for an empty cell, null. */
const cell = z.coerce
  .string()
  .nullish()
  .transform((text) => text ?? '')

/** All parts have the same few fields: small models make mistakes if each type has its own. */
const fields = z.object({
  type: z
    .enum(['donut', 'bar', 'line', 'table', 'metric', 'progress', 'rating', 'timeline', 'list'])
    .describe(
      'donut 占比、bar 比大小、line 走势：每行 [名称,数字]。table 对比。metric 关键数字、progress 进度 0-100：[名称,数字,说明]。rating 评分 0-5：[名称,数字]。timeline 行程：[时间,事情,说明]。list 清单：[事情,说明,做完了写 true]',
    ),
  columns: z.array(z.string()).max(4).optional().describe('图和 table 的表头'),
  rows: z.array(z.array(cell).min(1).max(4)).min(1).max(12),
})
type Part = z.infer<typeof fields>

/** Reads numbers such as 489, ¥1,286 or 64%. */
const numberIn = (text = ''): number => parseFloat(text.replace(/[,，¥￥]/g, ''))

/** The types that draw numbers, and the highest number that each of them can show. */
const HIGHEST = new Map<string, number>([
  ['donut', Infinity],
  ['bar', Infinity],
  ['line', Infinity],
  ['progress', 100],
  ['rating', 5],
])

/** Why the app couldn't show this part well on a phone. Only the model is told. */
function problemOf({ type, columns = [], rows }: Part): string | undefined {
  const widest = Math.max(...rows.map((row) => row.length))
  if (['table', 'bar', 'line'].includes(type) && columns.length < widest) return 'columns 要和每行一样多'
  if (type === 'metric' && rows.some(([, text = '']) => text.length > 8)) return 'metric 的数字最多 8 个字，如 1.3 万元'
  const highest = HIGHEST.get(type)
  if (highest === undefined) return undefined
  const figures = rows.flatMap((row) => (type === 'line' ? columns.slice(1).map((_, at) => row[at + 1]) : [row[1]]))
  if (!figures.every((text) => numberIn(text) >= 0 && numberIn(text) <= highest))
    return `${type} 的第二列要是 0 到 ${highest} 的数字`
  if (highest < Infinity) return undefined
  if (rows.length < 2 || rows.length > 8) return '图里放 2 到 8 样，多的合成「其他」，只有一样就直接说'
  // The app draws each series of a bar chart on its own scale, so 400 and 200 could look the same.
  return type !== 'line' && widest > 2 ? `${type} 只画一列数字，几列用 line 或 table` : undefined
}

const part = fields.superRefine((sent, context) => {
  const problem = problemOf(sent)
  if (problem) context.addIssue(problem)
})

const element = (type: string, props: object): Element => ({ type, props })

/** The app's elements for a part. Those in an inner list are shown in one row. */
function elementsOf({ type, columns = [], rows }: Part): (Element | Element[])[] {
  switch (type) {
    case 'table':
      return [element('Table', { columns, rows })]
    case 'timeline':
      return [element('Timeline', { items: rows.map(([time, title, meta]) => ({ time, title, meta })) })]
    case 'list':
      return [element('List', { items: rows.map(([title, meta, done]) => ({ title, meta, done: done === 'true' })) })]
    case 'metric':
      return [
        rows.map(([label, said = '', hint]) => {
          const [, value = said, unit] = /^([\d.,]+)\s*(\D+)$/.exec(said) ?? []
          return element('Metric', { label, value, unit, hint })
        }),
      ]
    case 'progress':
      return rows.map(([label, value, caption]) => element('Progress', { label, value: numberIn(value), caption }))
    case 'rating':
      return rows.map(([label, value]) => element('Rating', { label, value: numberIn(value) }))
    default: {
      const series = rows[0]!.slice(1).map((_, at) => ({
        name: columns[at + 1] ?? '',
        values: rows.map((row) => numberIn(row[at + 1])),
      }))
      return [element('Chart', { type, labels: rows.map(([label]) => label), series })]
    }
  }
}

/** The part as markdown, for places that can't show the card. */
function markdownOf({ type, columns = [], rows }: Part): string {
  const lines =
    type === 'list'
      ? rows.map(([title, meta, done]) => [title, meta, done === 'true' && '已完成'])
      : [columns, ...rows].filter(({ length }) => length)
  return lines.map((line) => `- ${line.filter(Boolean).join('，')}`).join('\n')
}

export const showCard = tool({
  name: 'show_card',
  description:
    '在回答里放一张卡片，一眼能看懂：图、表格、关键数字、行程、清单；或者让用户点一句来选。数字只用用户说的和工具查到的。一两句说得清的不用卡片',
  input: z.object({
    title: words,
    parts: z.array(part).max(4).default([]),
    question: z.string().max(60).optional(),
    options: z.array(option).max(3).default([]).describe('用户点了就等于说了这句'),
  }),
  run({ isCall }, { title, parts, question, options }) {
    if (isCall) return { said: '通话里看不到卡片，说出来就好。' }
    if (!parts.length && !options.length) return { said: 'parts 是空的，没有卡片。' }
    return {
      said: '用户看到了，里面有的不要再说一遍，只用一两句说说你的看法。要选的话，选项会出现在这两句下面。',
      ...(parts.length && {
        block: {
          ...cardBlock(title, '', ...parts.flatMap(elementsOf)),
          words: `${title}\n\n${parts.map(markdownOf).join('\n')}`,
        },
      }),
      ...(options.length && { choices: { question: question || '你选哪个？', options } }),
    }
  },
})
