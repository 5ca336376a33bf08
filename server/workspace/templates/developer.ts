/*
 * Defines a workspace for software work: tasks, bugs, notes and release checks, with an overview
 * in front and a page for each dataset. Blocks and samples refer to datasets by id, and sample
 * values are keyed by field id, so these names have to change together. The overview counts and
 * collects records of the same datasets that the later pages list, so a record entered there
 * belongs to those pages too.
 */
import { block, dataset, date, flag, ownList, status, text } from '../fields.ts'
import type { Template } from '../types.ts'

/**
 * Some page ids equal dataset ids, such as `bugs`. They don't clash, because pages and datasets
 * are looked up separately. `status` and `done` are separate fields, so the merged sample task
 * sets both. The dates here are `due_on` and `checked_on`, which `searchRecords` doesn't read as
 * the time of a record, so it sorts these records by when they were created. The order of the
 * datasets matters as well: a request for an overview takes the first three, which leaves out the
 * release checks.
 */
export const developer: Template = {
  id: 'developer',
  description: '在做的、坏掉的和想明白的',
  spec: {
    schemaVersion: 1,
    title: '开发工作台',
    datasets: [
      dataset('development', '开发', [
        text('title', '任务'),
        text('area', '模块'),
        status('status', '状态', ['待开发', '开发中', '待评审', '已合并']),
        text('branch', '分支'),
        text('acceptance', '验收'),
        date('due_on', '截止'),
        flag('done', '完成'),
      ]),
      dataset('bugs', '缺陷', [
        text('title', '缺陷'),
        status('severity', '级别', ['严重', '一般', '轻微']),
        text('steps', '复现步骤'),
        text('expected', '预期'),
        text('actual', '实际'),
        text('environment', '环境'),
        flag('done', '已修复'),
      ]),
      dataset('notes', '笔记', [
        text('title', '标题'),
        text('area', '模块'),
        text('decision', '决定'),
        text('follow_up', '接下来'),
        text('source', '来源'),
      ]),
      dataset('release_checks', '发布检查', [
        text('title', '检查项'),
        text('release', '版本'),
        text('verification', '怎样验证'),
        text('rollback', '怎样回退'),
        text('environment', '环境'),
        date('checked_on', '检查日'),
        flag('done', '通过'),
      ]),
    ],
    pages: [
      {
        id: 'developer_overview',
        label: '总览',
        blocks: [
          block('stats', 'development', '开发任务'),
          block('stats', 'bugs', '缺陷'),
          block('stats', 'notes', '笔记'),
          block('form', 'development', '记任务'),
          block('form', 'bugs', '记缺陷'),
          block('form', 'notes', '记笔记'),
        ],
      },
      { id: 'development', label: '开发', blocks: [ownList('development', '开发任务', 'board')] },
      { id: 'bugs', label: '缺陷', blocks: [block('stats', 'bugs', '修复进度'), ownList('bugs', '缺陷列表')] },
      { id: 'notes', label: '笔记', blocks: [ownList('notes', '技术笔记')] },
      { id: 'release_checks', label: '发布', blocks: [ownList('release_checks', '发布检查')] },
    ],
  },
  samples: {
    development: [
      {
        title: '离线队列按用户分开',
        area: '同步',
        status: '开发中',
        branch: 'outbox-per-user',
        acceptance: '换账号后不会发出上一个人的记录',
        due_on: '2026-01-16',
      },
      {
        title: '图片按需解码',
        area: '相册',
        status: '待评审',
        branch: 'lazy-decode',
        acceptance: '滚动时没有超过 50 ms 的帧',
        due_on: '2026-01-15',
      },
      {
        title: '升级构建工具',
        area: '工程',
        status: '已合并',
        branch: 'build-9',
        acceptance: '首包不变大',
        due_on: '2026-01-13',
        done: true,
      },
    ],
    bugs: [
      {
        title: '切到后台再回来，录音停了',
        severity: '严重',
        steps: '录音 → 切到别的应用 → 10 秒后回来',
        expected: '继续录',
        actual: '停在切走的那一刻，没有提示',
        environment: 'Android 14',
      },
      {
        title: '长标签换行后盖住按钮',
        severity: '轻微',
        expected: '标签在一行里截断',
        actual: '第二行压在按钮上',
        environment: '字号特大',
        done: true,
      },
    ],
    notes: [
      {
        title: '为什么不在事务里发请求',
        area: '存储',
        decision: '先读完再发，回来后另开事务写',
        follow_up: '给旧代码加检查',
        source: '周三排查',
      },
    ],
    release_checks: [
      {
        title: '数据库升级',
        release: '3.2',
        verification: '用上一版的数据启动一次',
        rollback: '保留旧表一个版本',
        environment: '预发布',
        checked_on: '2026-01-15',
      },
    ],
  },
}
