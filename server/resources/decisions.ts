/** Questions with prepared options. Choosing an option carries it out, for example by creating a todo. */
import { Hono } from 'hono'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import { dayAfter, userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'
import { newTodo, todosOf } from './todos.ts'

interface DecisionOption {
  id: string
  label: string
  reason: string
  impact?: string
  recommended?: boolean
  /** What the app shows when this option is chosen. */
  execution: { message: string; undoable?: boolean; deepLink?: string }
  /** The todo that is created when this option is chosen. */
  todo?: { title: string; date: string; time: string }
}
interface Decision {
  whyNow: string
  options: DecisionOption[]
  chosenOptionId?: string
  todoId?: string
  /** The question is shown in a chat reply, not on the home page. */
  isInAnswer?: boolean
}

export const decisionsOf = (world: World) => world.records.table<Decision>('decisions')

function nextSaturday(today: string): string {
  const weekday = new Date(today).getUTCDay()
  return dayAfter(today, 6 - weekday || 7)
}

/** Asks when to run on Saturday. Returns the props of the card that shows the question. */
export function createRunDecision(world: World, userId: string) {
  const date = nextSaturday(userClock(world, userId).day())
  const runAt = (time: string) => ({
    todo: { title: '周六跑步', date, time },
    execution: { message: `周六的跑步放到 ${time} 了`, undoable: true, deepLink: '/todos' },
  })
  const options: DecisionOption[] = [
    {
      id: 'morning',
      label: '06:30，早饭前',
      reason: '那天上午有雨，八点后才下',
      impact: '闹钟会提前到 06:10',
      recommended: true,
      ...runAt('06:30'),
    },
    { id: 'evening', label: '17:30，雨停以后', reason: '路面还湿，江边风大', ...runAt('17:30') },
  ]
  const decision = decisionsOf(world).insert(userId, { whyNow: '周六几点跑步', options, isInAnswer: true })
  return {
    decisionId: decision.id,
    options: options.map(({ id, label, reason, impact, recommended }) => ({ id, label, reason, impact, recommended })),
  }
}

export function decisionRoutes(world: World) {
  const table = decisionsOf(world)
  const todos = todosOf(world)
  const find = (userId: string, id: string) => findOwn(table, userId, id, '选择')
  return new Hono<SignedIn>()
    .post('/:id/choose', async (c) => {
      const { userId } = c.var
      const decision = find(userId, c.req.param('id'))
      const optionId = asText((await readBody(c)).optionId)
      const option = decision.options.find(({ id }) => id === optionId)
      if (!option) throw badRequest('没有这个选项')
      if (decision.chosenOptionId && decision.chosenOptionId !== optionId)
        throw new ApiError(409, '已经选过另一项了', 'ALREADY_CHOSEN')
      // Choosing the same option again, on another device or after a lost response, changes nothing.
      if (!decision.chosenOptionId) {
        const todoId = option.todo && todos.insert(userId, newTodo(option.todo, null)).id
        table.update(decision, { chosenOptionId: optionId, todoId })
      }
      return c.json({ execution: { status: 'done', ...option.execution } })
    })
    .post('/:id/undo', (c) => {
      const decision = find(c.var.userId, c.req.param('id'))
      const todo = decision.todoId && todos.find(c.var.userId, decision.todoId)
      if (todo) todos.remove(todo)
      table.update(decision, { chosenOptionId: undefined, todoId: undefined })
      // On the home page, the user can now choose again. In a chat reply, the buttons stay disabled.
      return c.json({ message: decision.isInAnswer ? '已撤销' : '已撤销，你可以再选一次' })
    })
}
