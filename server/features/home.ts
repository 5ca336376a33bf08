import { Hono } from 'hono'
import { digestCard } from '../assistant/digestCard.ts'
import { dayPlanRoutes, describeStuckTodo, questionsOf } from '../home/dayPlan.ts'
import { dayScene } from '../home/dayScene.ts'
import { readyDigest } from '../resources/dailyDigest.ts'
import { newTodo, todosOf, type Todo } from '../resources/todos.ts'
import { noticeScene } from '../scenes/noticeScene.ts'
import type { CardMaker } from '../scenes/Scene.ts'
import type { SignedIn } from '../session.ts'
import { dayAfter, userClock } from '../userClock.ts'
import type { ServerFeature } from './ServerFeature.ts'

const breakthrough: CardMaker = ({ world, turn }) => {
  const date = dayAfter(userClock(world, turn.userId).day(), -3)
  const fields = newTodo({ title: '预约周末的牙医', date, order: 0 }, null)
  const { id, title } = todosOf(world).insert(turn.userId, fields)
  const card = { type: 'breakthrough', id, todoId: id, title, goalId: null, goalTitle: '', overdueDays: 3, date }
  return { card: { ...card, reason: '已经推迟了两次，先打一个电话就好。', questions: questionsOf(id), handled: false } }
}

export const home: ServerFeature = {
  routes: (world) => new Hono<SignedIn>().route('/ai', dayPlanRoutes(world)),
  scenes: { '#day': dayScene, '#notice': noticeScene },
  cardRecords: { todos: (world, todo: Todo) => describeStuckTodo(world, todo) },
  cards: { breakthrough, digest: ({ world, turn }) => ({ card: digestCard(readyDigest(world, turn.userId)) }) },
}
