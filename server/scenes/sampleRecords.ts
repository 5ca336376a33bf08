/** Sample records for scene words such as `#card`, with their cards. */
import { randomUUID } from 'node:crypto'
import type { Card, ReplyWriter } from '../assistant/ReplyWriter.ts'
import { describeGoal, goalsOf } from '../resources/goals.ts'
import { newTodo, todosOf } from '../resources/todos.ts'
import { userClock } from '../userClock.ts'

export function sampleGoal({ world, turn }: ReplyWriter): Card {
  const keyResults = ['每周去海边走两次', '拍下十张喜欢的照片'].map((text, order) => ({
    id: randomUUID(),
    text,
    completed: false,
    order,
  }))
  const now = new Date()
  const goal = goalsOf(world).insert(turn.userId, {
    title: '这个夏天多看几次海',
    description: '给自己留一点吹风的时间',
    category: '生活',
    createdDate: now.toISOString(),
    targetDate: new Date(now.getTime() + 60 * 24 * 3600_000).toISOString(),
    daysLeft: 60,
    totalDays: 60,
    isActive: true,
    lastUpdate: now.toISOString(),
    keyResults,
  })
  return { event: 'goal_created', card: { ...describeGoal(goal), type: 'goal' } }
}

export function sampleTodos({ world, turn }: ReplyWriter): Card {
  const date = userClock(world, turn.userId).day()
  const todos = ['整理桌面', '给妈妈打个电话'].map((title, order) =>
    todosOf(world).insert(turn.userId, newTodo({ title, date, order, estimatedSeconds: 900 }, null)),
  )
  return { event: 'todo_created', card: { type: 'todo', anchorDate: date, todos } }
}
