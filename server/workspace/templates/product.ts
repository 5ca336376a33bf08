/*
 * Defines a workspace for product work that leads from requirements through iteration tasks and
 * feedback to a look back at the release. Its datasets are joined to blocks and samples by id
 * alone, and nothing links a record to one in another dataset: a version such as 3.2 is plain
 * text. The overview and the later pages show the same datasets, so a removed page doesn't take
 * away what the overview needs, because `withoutPage` keeps the datasets.
 */
import { block, dataset, date, flag, ownList, status, text } from '../fields.ts'
import type { Template } from '../types.ts'

/**
 * The sample tasks repeat these words, so a renamed state has to change there too. `asBoard` has
 * its own copy of the same three as default lanes.
 */
const STATES = ['待处理', '进行中', '已完成']

/**
 * `priority` is built with `status` although it holds a rank, so its values come from a fixed
 * list, P0 to P2. In the tasks, `status` and `done` are separate, and the finished sample sets
 * both. `searchRecords` doesn't read `due_on`, `received_on` or `review_on` as the time of a
 * record, so these records are sorted by when they were created. Five pages leave room for three
 * more. `release_review` is the fourth dataset, so a rebuilt overview leaves it out.
 */
export const product: Template = {
  id: 'product',
  description: '从需求到反馈，一轮一轮往前走',
  spec: {
    schemaVersion: 1,
    title: '产品工作台',
    datasets: [
      dataset('requirements', '需求', [
        text('title', '需求'),
        status('priority', '优先级', ['P0', 'P1', 'P2']),
        text('problem', '问题'),
        text('success', '怎样算成'),
        text('owner', '负责人'),
        flag('done', '已排期'),
      ]),
      dataset('iteration', '迭代任务', [
        text('title', '任务'),
        text('release', '版本'),
        status('status', '状态', STATES),
        text('acceptance', '验收'),
        text('owner', '负责人'),
        date('due_on', '截止'),
        text('note', '备注'),
        flag('done', '完成'),
      ]),
      dataset('feedback', '反馈', [
        text('title', '反馈'),
        text('channel', '渠道'),
        text('scenario', '场景'),
        text('impact', '影响'),
        date('received_on', '收到'),
        flag('done', '已回复'),
      ]),
      dataset('release_review', '发布', [
        text('title', '发布'),
        text('release', '版本'),
        text('observed', '看到的变化'),
        text('decision', '决定'),
        date('review_on', '回看'),
      ]),
    ],
    pages: [
      {
        id: 'product_overview',
        label: '总览',
        blocks: [
          block('stats', 'requirements', '需求池'),
          block('stats', 'iteration', '本轮迭代'),
          block('stats', 'feedback', '用户反馈'),
          block('form', 'requirements', '记需求'),
          block('form', 'iteration', '记任务'),
          block('form', 'feedback', '记反馈'),
        ],
      },
      { id: 'requirements', label: '需求', blocks: [ownList('requirements', '需求池')] },
      {
        id: 'iteration',
        label: '迭代',
        blocks: [block('stats', 'iteration', '本轮进度'), ownList('iteration', '任务看板', 'board')],
      },
      { id: 'feedback', label: '反馈', blocks: [ownList('feedback', '用户反馈')] },
      { id: 'release_review', label: '发布', blocks: [ownList('release_review', '发布回看')] },
    ],
  },
  samples: {
    requirements: [
      {
        title: '首页只留三个入口',
        priority: 'P0',
        problem: '打开后先看到七个按钮，不知道从哪里开始',
        success: '第一次用的人十秒内写下第一句',
        owner: '林晚',
      },
      {
        title: '一年前的今天放到早上',
        priority: 'P1',
        problem: '晚上推送时，大多数人已经睡了',
        success: '打开率到三成',
        owner: '周禾',
        done: true,
      },
    ],
    iteration: [
      {
        title: '写日记的入口移到首屏',
        release: '3.2',
        status: '进行中',
        acceptance: '打开应用，三十秒内能写下第一句',
        owner: '林晚',
        due_on: '2026-01-17',
      },
      {
        title: '搜索框跟着往下滚',
        release: '3.2',
        status: '进行中',
        acceptance: '翻到三个月前，也能直接搜',
        owner: '周禾',
        due_on: '2026-01-19',
      },
      {
        title: '早上八点的回看',
        release: '3.2',
        status: '待处理',
        acceptance: '早上八点能看到，晚上不再推送',
        owner: '林晚',
        due_on: '2026-01-21',
      },
      {
        title: '七个入口减到三个',
        release: '3.2',
        status: '已完成',
        acceptance: '常用的三件事，一眼能看见',
        owner: '林晚',
        due_on: '2026-01-13',
        done: true,
      },
    ],
    feedback: [
      {
        title: '睡前只想写一句',
        channel: '访谈',
        scenario: '躺下以后记，不想先选类型',
        impact: '选类型时放弃',
        received_on: '2026-01-15',
      },
      {
        title: '提醒能不能少一点',
        channel: '访谈',
        scenario: '一天收到九条，后来全关了',
        impact: '再也看不到重要的',
        received_on: '2026-01-14',
      },
      {
        title: '图标分不清日记和随记',
        channel: '应用商店',
        scenario: '想写日记，点进了随记',
        impact: '写错地方要复制',
        received_on: '2026-01-13',
        done: true,
      },
    ],
    release_review: [
      {
        title: '3.1 上线一周',
        release: '3.1',
        observed: '写作次数多了一成，搜索没变',
        decision: '下一轮先改首屏',
        review_on: '2026-01-12',
      },
    ],
  },
}
