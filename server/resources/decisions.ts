/** Decisions that the steward has prepared. Taking one really puts it among the todos; undoing takes it out again. */
import { Hono } from 'hono'
import { asText, badRequest, readBody, Refusal } from '../answers.ts'
import { dayKey } from '../dayKey.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'
import { newTodo, todosOf } from './todos.ts'

interface DecisionOption {
  id: string
  label: string
  reason: string
  impact?: string
  recommended?: boolean
  time: string
}
interface Decision {
  title: string
  date: string
  options: DecisionOption[]
  chosenOptionId?: string
  todoId?: string
  isUndone?: boolean
}

const decisionsOf = (world: World) => world.records.table<Decision>('decisions')

const nextSaturday = () => {
  const day = new Date()
  day.setDate(day.getDate() + ((6 - day.getDay() + 7) % 7 || 7))
  return dayKey(day)
}

/** When to run on Saturday, as the props of its block. */
export function createDecision(world: World, userId: string) {
  const options: DecisionOption[] = [
    {
      id: 'morning',
      label: '06:30，早饭前',
      reason: '那天上午有雨，八点后才下',
      impact: '闹钟会提前到 06:10',
      recommended: true,
      time: '06:30',
    },
    { id: 'evening', label: '17:30，雨停以后', reason: '路面还湿，江边风大', time: '17:30' },
  ]
  const decision = decisionsOf(world).insert(userId, { title: '周六跑步', date: nextSaturday(), options })
  return { decisionId: decision.id, options }
}

export function decisionRoutes(world: World) {
  const table = decisionsOf(world)
  const todos = todosOf(world)
  const find = (userId: string, id: string) => findOwn(table, userId, id, '决策')
  return new Hono<SignedIn>()
    .post('/:id/choose', async (c) => {
      const { userId } = c.var
      const decision = find(userId, c.req.param('id'))
      const optionId = asText((await readBody(c)).optionId)
      const option = decision.options.find(({ id }) => id === optionId)
      if (!option) throw badRequest('没有这个选项')
      if (decision.chosenOptionId && decision.chosenOptionId !== optionId)
        throw new Refusal(409, '已经选过另一项了', 'ALREADY_CHOSEN')
      // The same choice again, from another device or after a lost answer, changes nothing more.
      if (!decision.chosenOptionId) {
        const { title, date } = decision
        const { id: todoId } = todos.insert(userId, newTodo({ title, date, time: option.time }, null))
        table.update(decision, { chosenOptionId: optionId, todoId })
      }
      const { isUndone } = find(userId, decision.id)
      const message = isUndone ? '已撤销，周六还没有安排' : `周六的跑步放到 ${option.time} 了`
      return c.json({ execution: { status: 'done', message, undoable: !isUndone, deepLink: '/todos' } })
    })
    .post('/:id/undo', (c) => {
      const decision = find(c.var.userId, c.req.param('id'))
      const todo = decision.todoId && todos.find(c.var.userId, decision.todoId)
      if (todo) todos.remove(todo)
      table.update(decision, { isUndone: true })
      return c.json({ message: '已撤销，周六还没有安排' })
    })
}
