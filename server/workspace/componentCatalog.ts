/** The components that a user can add to a page. */
import type { Fields } from '../storage/RecordStore.ts'
import { date, datetime, flag, number, status, text } from './fields.ts'
import type { Field } from './types.ts'

/**
 * The id doubles as `blockType`, and `checkSpec` looks for a block's `type` among these ids, so a
 * renamed id makes workspaces that use the old one fail the check.
 */
const part = (
  id: string,
  label: string,
  description: string,
  made: { blockTitle: string; datasetLabel: string; fields: Field[] },
) => ({ id, label, description, blockType: id, ...made })

/**
 * These three objects are shared by several components below. Copy one before changing it, or the
 * change shows up in every component that lists it.
 */
const TITLE = text('title', '标题')
const NOTE = text('note', '备注')
const DONE = flag('done', '完成')

/**
 * The fields of each component must cover what `REQUIRED_FIELDS` in `checkSpec.ts` asks of its
 * type, or a block made from them would be refused. `chart`, for one, needs a number and a date,
 * and has `amount` and `date`. A status field also needs at least one option.
 */
const functions = [
  part('list', '记录列表', '按时间排好，一条一条翻', {
    blockTitle: '记录',
    datasetLabel: '记录',
    fields: [TITLE, date('date', '日期'), NOTE, DONE],
  }),
  part('board', '状态看板', '分栏看每件事走到哪', {
    blockTitle: '看板',
    datasetLabel: '事项',
    fields: [TITLE, status('status', '状态', ['待处理', '进行中', '已完成']), NOTE],
  }),
  part('stats', '数据统计', '条数和完成进度', {
    blockTitle: '完成情况',
    datasetLabel: '记录',
    fields: [TITLE, date('date', '日期'), NOTE, DONE],
  }),
  part('form', '快捷录入', '一个按钮，点开就填', {
    blockTitle: '快捷录入',
    datasetLabel: '记录',
    fields: [TITLE, date('date', '日期'), NOTE],
  }),
  part('counter', '计数器', '做一次，点一下', {
    blockTitle: '打卡',
    datasetLabel: '次数',
    fields: [TITLE, number('amount', '次数（次）'), datetime('occurred_at', '时间')],
  }),
  part('timer', '计时器', '结束后存下分钟数', {
    blockTitle: '专注',
    datasetLabel: '时长',
    fields: [TITLE, number('minutes', '时长（分钟）'), datetime('occurred_at', '开始时间')],
  }),
  part('chart', '趋势图', '把数值连成折线', {
    blockTitle: '变化',
    datasetLabel: '数值',
    fields: [TITLE, number('amount', '数值'), date('date', '日期')],
  }),
  part('funnel', '阶段漏斗', '每一步还剩多少', {
    blockTitle: '阶段漏斗',
    datasetLabel: '线索',
    fields: [TITLE, status('status', '阶段', ['了解', '沟通', '确认', '完成']), NOTE],
  }),
]

/**
 * A ready-made look of a component. Where there are several, the first leaves the sample as it
 * stands, mostly with empty `props`.
 */
interface Variant {
  id: string
  label: string
  /** Replaces some of the component's `sampleProps`. `null` removes a prop. */
  props: Fields
}

/**
 * `business` follows from the category, so the two can't disagree. A component without variants
 * gets an empty list, which spares readers a check for `undefined`.
 */
const ui = (
  id: string,
  label: string,
  category: string,
  description: string,
  sampleProps: Fields,
  variants: Variant[] = [],
) => ({ id, label, category, description, business: category === 'business', variants, sampleProps })

/**
 * Five labels for the five values in the sample chart's series; change both together.
 */
const WEEK = ['周一', '周二', '周三', '周四', '周五']
/**
 * The id is also the `type` prop, so the variants of a chart differ in shape alone and keep the
 * sample's labels and series.
 */
const chart = (type: string, label: string): Variant => ({ id: type, label, props: { type } })

/**
 * Variants name only what differs. For `Callout`, `success` sets another tone and drops the title,
 * while the sample's text stays; for `Grid`, `three` shows the same four items in three columns.
 * The ids are what `checkSpec` compares with `ui.component`. The `business` ones have no sample
 * props.
 */
const components = [
  ui('Heading', '小标题', 'layout', '给下面的内容起个名字', { text: '这一周', level: 2 }, [
    { id: 'medium', label: '中', props: {} },
    { id: 'large', label: '大', props: { level: 1 } },
    { id: 'small', label: '小', props: { level: 3 } },
  ]),
  ui('Text', '正文', 'layout', '一段说明文字', { text: '把重要的事写在这里，打开就能看见。' }),
  ui('Divider', '分隔线', 'layout', '把上下两部分隔开', { label: '下半场' }, [
    { id: 'labelled', label: '带文字', props: {} },
    { id: 'plain', label: '只有线', props: { label: null } },
  ]),
  ui('Grid', '多列短句', 'layout', '几句短话并排放', { columns: 2, items: ['早睡', '喝水', '走一走', '写一句'] }, [
    { id: 'two', label: '两列', props: {} },
    { id: 'three', label: '三列', props: { columns: 3 } },
  ]),
  ui(
    'Metric',
    '关键数字',
    'data',
    '一个数字，一眼看到',
    { label: '目标', value: '12', unit: '本', hint: '今年想读完' },
    [
      { id: 'full', label: '完整', props: {} },
      { id: 'short', label: '简洁', props: { hint: null } },
    ],
  ),
  ui('Progress', '进度条', 'data', '离目标还有多远', { label: '今年的阅读', value: 40, caption: '读完 5 本' }),
  ui('List', '清单', 'data', '几件固定的事', {
    items: [{ title: '带钥匙' }, { title: '带水杯' }, { title: '关窗', meta: '下雨天' }],
  }),
  ui('KeyValue', '信息表', 'data', '左边名称，右边内容', {
    items: [
      { label: '地址', value: '山下路 12 号' },
      { label: '开门', value: '09:00 - 18:00' },
    ],
  }),
  ui('Table', '表格', 'data', '几行几列的固定内容', {
    columns: ['时间', '安排'],
    rows: [
      ['早上', '跑步'],
      ['晚上', '读书'],
    ],
  }),
  ui(
    'Chart',
    '图表',
    'data',
    '固定的一组数字',
    { type: 'bar', labels: WEEK, series: [{ name: '页数', values: [12, 20, 8, 16, 24] }] },
    [chart('bar', '柱状'), chart('line', '折线'), chart('donut', '环形')],
  ),
  ui('Callout', '提示', 'rich', '想时时提醒自己的话', { tone: 'info', title: '记得', text: '先写最难的那一件' }, [
    { id: 'info', label: '提醒', props: {} },
    { id: 'warn', label: '当心', props: { tone: 'warn' } },
    { id: 'success', label: '鼓励', props: { tone: 'success', title: null } },
  ]),
  ui('Quote', '引文', 'rich', '喜欢的一句话', { text: '慢慢来，比较快。', author: '岸边的木牌' }),
  ui('Timeline', '时间线', 'rich', '一步一步的安排', {
    items: [
      { time: '三月', title: '读第一遍' },
      { time: '六月', title: '做笔记' },
      { time: '九月', title: '讲给别人听' },
    ],
  }),
  ui('Badge', '标签', 'rich', '一排小标签', { items: [{ text: '专心', tone: 'primary' }, { text: '不急' }] }),
  ui(
    'Button',
    '按钮',
    'action',
    '跳到常去的页面，或复制一句话',
    { label: '写日记', action: 'navigate', value: '/diaries' },
    [
      { id: 'open', label: '打开页面', props: {} },
      { id: 'copy', label: '复制文字', props: { label: '复制地址', action: 'copy', value: '山下路 12 号' } },
    ],
  ),
  ui('ChatChoice', '二选一', 'business', '管家问你时的选项', {}),
  ui('OperationApproval', '操作授权', 'business', '管家请你确认一步操作', {}),
  ui('AppTheme', '主题预览', 'business', '管家做好的主题', {}),
]

/**
 * Kept as two lists because `checkSpec` treats them differently: a block from `functions` must
 * point to a dataset, one from `ui` need not. Ids are case-sensitive across them: `chart` draws on
 * a dataset's records, `Chart` carries its own numbers in its props.
 */
export const COMPONENT_CATALOG = { functions, ui: components }
