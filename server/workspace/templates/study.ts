/*
 * Defines a workspace for exam revision, with plans, progress by chapter, mistakes and mock exams.
 * Blocks and samples point to the datasets by id, and the overview gives a count and a form for
 * the first three. Mock exams have a page of their own, where a chart and a list show the same
 * records.
 */
import { block, dataset, date, flag, number, ownList, text } from '../fields.ts'
import type { Template } from '../types.ts'

/**
 * The four datasets take their subjects from here, so they offer the same choices. The samples
 * repeat the words, and a renamed subject has to change there too.
 */
const SUBJECTS = ['数学', '英语', '政治']

/**
 * `scheduled_on` is a field that `searchRecords` reads as the time of a record, so plans are found
 * by their planned day. `review_on` and `exam_on` aren't, so those records go by when they were
 * created. It also adds up `minutes`: the four sample plans give 90 + 50 + 45 + 30 = 215. Scores
 * aren't added. Since `subject` is a text value, a search for 数学 换元法 finds the sample chapter on
 * integrals through its subject and its note.
 */
export const study: Template = {
  id: 'study',
  description: '把计划、进度和错题放在一起',
  spec: {
    schemaVersion: 1,
    title: '考研复习',
    datasets: [
      dataset('plan', '计划', [
        text('title', '任务'),
        text('subject', '科目', SUBJECTS),
        number('minutes', '用时（分钟）'),
        date('scheduled_on', '日期'),
        text('note', '备注'),
        flag('done', '完成'),
      ]),
      dataset('progress', '进度', [
        text('title', '章节'),
        text('subject', '科目', SUBJECTS),
        number('coverage', '完成度（%）'),
        date('review_on', '下次复习'),
        text('note', '备注'),
      ]),
      dataset('mistakes', '错题', [
        text('title', '题目'),
        text('subject', '科目', SUBJECTS),
        text('cause', '错因'),
        text('source', '来源'),
        date('review_on', '重做'),
        text('note', '备注'),
        flag('done', '已掌握'),
      ]),
      dataset('mock_exams', '模考', [
        text('title', '试卷'),
        text('subject', '科目', SUBJECTS),
        number('score', '得分（分）'),
        number('minutes', '用时（分钟）'),
        date('exam_on', '日期'),
        text('weakness', '薄弱点'),
        text('note', '备注'),
      ]),
    ],
    pages: [
      {
        id: 'study_overview',
        label: '总览',
        blocks: [
          block('stats', 'plan', '今日计划'),
          block('stats', 'progress', '章节进度'),
          block('stats', 'mistakes', '错题本'),
          block('form', 'plan', '记计划'),
          block('form', 'progress', '记进度'),
          block('form', 'mistakes', '记错题'),
        ],
      },
      { id: 'plan', label: '计划', blocks: [block('stats', 'plan', '完成情况'), ownList('plan', '复习计划')] },
      { id: 'progress', label: '进度', blocks: [ownList('progress', '章节进度')] },
      { id: 'mistakes', label: '错题', blocks: [ownList('mistakes', '错题本')] },
      {
        id: 'mock_exams',
        label: '模考',
        blocks: [block('chart', 'mock_exams', '得分'), ownList('mock_exams', '模考记录')],
      },
    ],
  },
  samples: {
    plan: [
      { title: '线代：特征值二刷', subject: '数学', minutes: 90, scheduled_on: '2026-01-15', note: '先看例题再做题' },
      { title: '阅读两篇', subject: '英语', minutes: 50, scheduled_on: '2026-01-15', note: '', done: true },
      { title: '政治选择题 40 道', subject: '政治', minutes: 45, scheduled_on: '2026-01-16', note: '只做第三章' },
      { title: '背作文模板的开头', subject: '英语', minutes: 30, scheduled_on: '2026-01-14', note: '', done: true },
    ],
    progress: [
      { title: '高数第五章 定积分', subject: '数学', coverage: 80, review_on: '2026-01-18', note: '差换元法的习题' },
      { title: '核心词汇第三遍', subject: '英语', coverage: 45, review_on: '2026-01-17', note: '' },
      { title: '史纲 1 至 4 章', subject: '政治', coverage: 60, review_on: '2026-01-20', note: '时间线容易混' },
    ],
    mistakes: [
      {
        title: '极限里漏了左右分开讨论',
        subject: '数学',
        cause: '看到绝对值没有想到分段',
        source: '660 题 第 87 题',
        review_on: '2026-01-17',
      },
      {
        title: '长难句主干找错',
        subject: '英语',
        cause: '把同位语从句当成了定语从句',
        source: '2019 年真题',
        review_on: '2026-01-16',
        done: true,
      },
    ],
    mock_exams: [
      { title: '数学模拟一', subject: '数学', score: 96, minutes: 178, exam_on: '2026-01-04', weakness: '概率大题' },
      { title: '数学模拟二', subject: '数学', score: 108, minutes: 171, exam_on: '2026-01-11', weakness: '计算慢' },
      { title: '数学模拟三', subject: '数学', score: 113, minutes: 165, exam_on: '2026-01-14', weakness: '填空粗心' },
    ],
  },
}
