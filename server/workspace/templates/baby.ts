/*
 * Defines a workspace for baby care, with its datasets, pages and sample records. The parts are
 * tied together by plain ids: blocks name a dataset, the keys of `samples` are dataset ids, and
 * the keys in a sample are field ids. A renamed id therefore has to change in all these places.
 * `care` puts the shared fields around those of a dataset, while the mother's dataset is built
 * directly, because its records have no baby.
 */
import { block, dataset, datetime, flag, number, ownList, text } from '../fields.ts'
import type { Field, Template } from '../types.ts'

/** Adds the fields that all records about a baby have. */
const care = (id: string, label: string, fields: Field[]) =>
  dataset(id, label, [datetime('occurred_at', '时间'), ...fields, text('note', '备注'), text('baby', '宝宝昵称')])

/**
 * Builds a UTC time in January 2026: `at('07:10')` gives `2026-01-15T07:10:00.000Z`. The day isn't
 * padded, so it needs two digits.
 */
const at = (time: string, day = 15) => `2026-01-${day}T${time}:00.000Z`
/**
 * Its name is also the field id, so the samples can use the shorthand `baby`. `searchRecords`
 * filters by that field.
 */
const baby = '团团'

/**
 * Other code relies on some ids here. Growth analysis looks for `baby_growth` and picks `weight`,
 * `height` or `head` as its metric, and `searchRecords` adds up `amount` and `minutes`: the three
 * sample feedings give 150 mL and 16 minutes. Six pages leave room for two more under the limit of
 * eight. The first page has just stats, so a request for an overview replaces its blocks with
 * stats and forms for the first three datasets.
 */
export const babyCare: Template = {
  id: 'baby',
  description: '喂养、睡眠和成长，一只手也能记',
  spec: {
    schemaVersion: 1,
    title: '宝宝照护台',
    datasets: [
      care('baby_feed', '喂养', [
        text('kind', '方式', ['配方奶', '母乳', '亲喂', '瓶喂', '辅食']),
        text('food', '吃了什么'),
        number('amount', '奶量（mL）'),
        number('minutes', '时长（分钟）'),
        number('left', '左侧（分钟）'),
        number('right', '右侧（分钟）'),
        text('reaction', '反应'),
      ]),
      care('baby_sleep', '睡眠', [number('minutes', '时长（分钟）')]),
      care('baby_diaper', '尿布', [text('kind', '情况', ['小便', '大便']), text('rash', '皮肤')]),
      care('baby_pump', '吸奶', [
        number('amount', '奶量（mL）'),
        number('left', '左侧（mL）'),
        number('right', '右侧（mL）'),
        number('minutes', '时长（分钟）'),
      ]),
      care('baby_growth', '测量', [
        number('weight', '体重（kg）'),
        number('height', '身长（cm）'),
        number('head', '头围（cm）'),
      ]),
      care('baby_milestone', '里程碑', [text('title', '第一次')]),
      care('baby_health', '健康', [
        text('kind', '类型', ['体温', '用药', '疫苗']),
        number('temperature', '体温（℃）'),
        text('observed_amount', '用量'),
      ]),
      care('baby_routine', '日常', [text('title', '做了什么'), number('minutes', '时长（分钟）')]),
      dataset('baby_mom', '妈妈', [
        datetime('occurred_at', '时间'),
        text('title', '标题'),
        number('minutes', '休息（分钟）'),
        number('water', '喝水（mL）'),
        text('mood', '心情'),
        text('note', '备注'),
        flag('done', '完成'),
      ]),
    ],
    pages: [
      {
        id: 'baby_today',
        label: '今日',
        blocks: [block('stats', 'baby_feed', '喂养'), block('stats', 'baby_sleep', '睡眠')],
      },
      {
        id: 'baby_feeding',
        label: '喂养',
        blocks: [ownList('baby_feed', '喂养记录'), ownList('baby_pump', '吸奶记录')],
      },
      { id: 'baby_rest', label: '睡眠', blocks: [ownList('baby_sleep', '睡眠记录'), ownList('baby_routine', '日常')] },
      {
        id: 'baby_development',
        label: '成长',
        blocks: [ownList('baby_growth', '成长测量'), ownList('baby_milestone', '第一次')],
      },
      { id: 'baby_care', label: '健康', blocks: [ownList('baby_health', '健康记录'), ownList('baby_diaper', '尿布')] },
      { id: 'baby_mom', label: '妈妈', blocks: [ownList('baby_mom', '也照顾自己')] },
    ],
  },
  samples: {
    baby_feed: [
      { occurred_at: at('07:10'), baby, kind: '配方奶', amount: 150, note: '' },
      { occurred_at: at('10:30'), baby, kind: '辅食', food: '南瓜泥', reaction: '开心，吃了小半碗', note: '' },
      { occurred_at: at('13:05'), baby, kind: '亲喂', minutes: 16, left: 9, right: 7, note: '' },
    ],
    baby_sleep: [
      { occurred_at: at('08:40'), baby, minutes: 75, note: '自己睡着的' },
      { occurred_at: at('14:10'), baby, minutes: 95, note: '' },
    ],
    baby_diaper: [
      { occurred_at: at('07:35'), baby, kind: '小便', note: '' },
      { occurred_at: at('11:20'), baby, kind: '大便', rash: '正常', note: '' },
    ],
    baby_pump: [{ occurred_at: at('09:15'), baby, amount: 110, left: 60, right: 50, minutes: 18, note: '' }],
    baby_growth: [{ occurred_at: at('09:00'), baby, weight: 7.4, height: 66.5, head: 42.8, note: '社区体检' }],
    baby_milestone: [{ occurred_at: at('16:20'), baby, title: '第一次翻身', note: '往右边，翻完自己笑了' }],
    baby_health: [{ occurred_at: at('08:00'), baby, kind: '体温', temperature: 36.7, note: '' }],
    baby_routine: [{ occurred_at: at('17:30'), baby, title: '推车散步', minutes: 40, note: '' }],
    baby_mom: [{ occurred_at: at('14:20'), title: '午睡', minutes: 40, water: 300, mood: '轻松一点了', note: '' }],
  },
}
