import { createTask } from '../cloudtasks/jobs.ts'
import { decisionsOf } from '../resources/decisions.ts'
import { suggestionsOf } from '../resources/proactive.ts'
import { newTodo, todosOf } from '../resources/todos.ts'
import type { Scene } from '../scenes/Scene.ts'
import { dayAfter, userClock } from '../userClock.ts'

const DECISIONS = [
  {
    whyNow: '傍晚有雨，沿江散步要不要挪一挪',
    options: [
      {
        id: 'noon',
        label: '挪到午后',
        reason: '一点放晴，正好空着',
        impact: '散步改到 13:10',
        recommended: true,
        execution: { message: '散步改到 13:10 了', undoable: true },
      },
      {
        id: 'skip',
        label: '今天不去',
        reason: '周末再走也不迟',
        impact: '晚上多出半小时',
        execution: { message: '今天不散步，晚上留给你', undoable: true },
      },
    ],
  },
  {
    whyNow: '下周二是妈妈的生日，礼物还没定',
    options: [
      {
        id: 'tea',
        label: '寄一罐茉莉茶',
        reason: '她上次说喜欢',
        impact: '今晚提醒你下单',
        recommended: true,
        execution: { message: '今晚提醒你下单', deepLink: '/todos' },
      },
      {
        id: 'visit',
        label: '回家吃饭',
        reason: '那天晚上没有安排',
        impact: '记进那天的待办',
        execution: { message: '已经记下', deepLink: '/todos' },
      },
    ],
  },
  {
    whyNow: '季度复盘只差最后一节，要不要留出上午',
    options: [
      { id: 'morning', label: '留出上午', reason: '十点以前没有会', execution: { message: '上午留给复盘' } },
      { id: 'later', label: '明天再写', reason: '截止在周五', execution: { message: '明天早上提醒你' } },
    ],
  },
]

const SUGGESTIONS = [
  { title: '每晚回顾今天', frequency: 'daily', time: '21:30', reason: '你常在这个时候写日记' },
  { title: '提醒给绿萝换水', frequency: 'once', time: '20:00', reason: '上次换水是十天前' },
  { title: '早上看一眼天气', frequency: 'daily', time: '07:30', reason: '这周有三天下雨' },
  { title: '整理本周的照片', frequency: 'once', time: '19:00', reason: '相册里多了四十张' },
]

export const dayScene: Scene = {
  about: '首页的一天：三个选择、五条建议、今天的待办、一件拖着的事、一个云任务',
  async play(writer) {
    const { world, turn } = writer
    const { userId } = turn
    for (const decision of DECISIONS) decisionsOf(world).insert(userId, decision)
    for (const { reason, ...suggestion } of SUGGESTIONS) suggestionsOf(world).insert(userId, { reason, suggestion })
    suggestionsOf(world).insert(userId, { reason: '最近睡得晚，要不要每晚十一点提醒你放下手机' })
    const date = userClock(world, userId).day()
    const todos = [
      { title: '交季度复盘初稿', time: '09:30' },
      { title: '给绿萝换水', estimatedSeconds: 600, completed: true },
      { title: '给妈妈回电话', time: '16:30', endTime: '17:00' },
      { title: '预约周末的牙医', date: dayAfter(date, -3) },
    ]
    todos.forEach((todo, order) => todosOf(world).insert(userId, newTodo({ date, order, ...todo }, null)))
    createTask(world, userId, { title: '把二月的访谈理成一页纪要', prompt: '把随记里二月的访谈理成一页纪要 #slow' })
    await writer.say('今天的事都摆好了，重新打开首页就能看到。')
  },
}
