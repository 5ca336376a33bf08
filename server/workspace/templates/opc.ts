/*
 * Defines a workspace for a one-person business, from clients and content to income, actions,
 * focus time and reviews. Blocks choose a dataset by id and decide how it appears, so one dataset
 * can feed several views: `clients` has a count and a form on the overview, and a funnel and a
 * list on its own page. The samples follow the same ids, for datasets and for fields. Actions have
 * no list of their own and appear through the counter on the 节奏 page.
 */
import { block, dataset, date, datetime, flag, number, ownList, status, text } from '../fields.ts'
import type { Template } from '../types.ts'

/**
 * The field ids decide what `searchRecords` can do. It adds up `amount`, so the sample income
 * gives 6000 + 1990 + 3200 = 11190, while a client's `value` isn't counted. Actions also use
 * `amount`, for a number of times, which works because the sums are kept apart by dataset. Focus
 * records are sorted by `occurred_at` and actions by `date`. The others, with dates such as
 * `paid_on` or `next_on`, go by when they were created. With six pages, there is room for two
 * more.
 */
export const opc: Template = {
  id: 'opc',
  description: '一个人的客户、内容和收入',
  spec: {
    schemaVersion: 1,
    title: '一人公司经营',
    datasets: [
      dataset('clients', '客户', [
        text('title', '客户'),
        status('status', '阶段', ['初次接触', '已报价', '已成交', '已交付']),
        number('value', '金额（元）'),
        text('next_step', '下一步'),
        date('next_on', '下次联系'),
        text('source', '来源'),
        text('note', '备注'),
      ]),
      dataset('content', '内容', [
        text('title', '标题'),
        text('channel', '渠道'),
        number('views', '阅读（次）'),
        date('published_on', '发布日'),
        text('note', '备注'),
      ]),
      dataset('revenue', '收入', [
        text('title', '项目'),
        text('kind', '类型'),
        number('amount', '金额（元）'),
        text('client', '客户'),
        date('paid_on', '到账日'),
        text('note', '备注'),
      ]),
      dataset('action', '行动', [
        text('title', '行动'),
        number('amount', '次数（次）'),
        date('date', '日期'),
        text('note', '备注'),
      ]),
      dataset('focus', '专注', [
        text('title', '做了什么'),
        number('minutes', '时长（分钟）'),
        datetime('occurred_at', '开始时间'),
        text('note', '备注'),
      ]),
      dataset('review', '复盘', [
        text('title', '标题'),
        date('week_of', '哪一周'),
        text('keep', '继续做'),
        text('drop', '不再做'),
        text('next_step', '下一步'),
        text('note', '备注'),
        flag('done', '写完'),
      ]),
    ],
    pages: [
      {
        id: 'opc_overview',
        label: '总览',
        blocks: [
          block('stats', 'clients', '客户'),
          block('stats', 'content', '内容'),
          block('stats', 'revenue', '收入笔数'),
          block('form', 'clients', '记客户'),
          block('form', 'content', '记内容'),
          block('form', 'revenue', '记收入'),
        ],
      },
      {
        id: 'clients',
        label: '客户',
        blocks: [block('funnel', 'clients', '成交漏斗'), ownList('clients', '客户跟进')],
      },
      { id: 'content', label: '内容', blocks: [ownList('content', '内容发布')] },
      { id: 'revenue', label: '收入', blocks: [block('chart', 'revenue', '到账金额'), ownList('revenue', '收入明细')] },
      {
        id: 'rhythm',
        label: '节奏',
        blocks: [
          block('counter', 'action', '主动联系'),
          block('timer', 'focus', '专注工作'),
          ownList('focus', '专注记录'),
        ],
      },
      { id: 'review', label: '复盘', blocks: [ownList('review', '每周复盘')] },
    ],
  },
  samples: {
    clients: [
      {
        title: '山下书店',
        status: '已报价',
        value: 6800,
        next_step: '周五确认海报的尺寸',
        next_on: '2026-01-16',
        source: '朋友介绍',
      },
      {
        title: '青禾咖啡',
        status: '已成交',
        value: 12000,
        next_step: '交第一稿菜单',
        next_on: '2026-01-18',
        source: '公众号',
      },
      {
        title: '南风瑜伽',
        status: '初次接触',
        value: 3000,
        next_step: '发三个案例',
        next_on: '2026-01-15',
        source: '展会',
      },
    ],
    content: [
      { title: '小店菜单怎么排', channel: '公众号', views: 1840, published_on: '2026-01-12', note: '来了两个咨询' },
      { title: '一张海报的三稿', channel: '小红书', views: 5210, published_on: '2026-01-14', note: '' },
    ],
    revenue: [
      { title: '菜单设计首款', kind: '设计', amount: 6000, client: '青禾咖啡', paid_on: '2026-01-08' },
      { title: '排版课', kind: '课程', amount: 1990, client: '', paid_on: '2026-01-12' },
      { title: '海报尾款', kind: '设计', amount: 3200, client: '岸边工作室', paid_on: '2026-01-14' },
    ],
    action: [{ title: '主动联系', amount: 1, date: '2026-01-15', note: '老客户回访' }],
    focus: [{ title: '画菜单第一稿', minutes: 95, occurred_at: '2026-01-15T09:30:00.000Z', note: '' }],
    review: [
      {
        title: '一月第二周',
        week_of: '2026-01-12',
        keep: '早上先做设计',
        drop: '白天回复每一条消息',
        next_step: '把案例整理成一页',
        note: '',
      },
    ],
  },
}
