/** What 小汐 offers by itself: tasks it would take on, and questions with their answers. */
import { Hono } from 'hono'
import { asText, badRequest, readBody } from '../answers.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'
import { scheduleTasksOf } from './scheduleTasks.ts'

interface Suggestion {
  reason: string
  suggestion?: { title: string; frequency: string; time: string }
}

interface Option {
  id: string
  label: string
  reason: string
  impact?: string
  recommended?: boolean
  /** What is done when it is chosen. */
  execution: { message: string; undoable?: boolean; deepLink?: string }
}

interface Decision {
  whyNow: string
  chosenOptionId?: string
  options: Option[]
}

export const suggestionsOf = (world: World) => world.records.table<Suggestion>('suggestions')
export const decisionsOf = (world: World) => world.records.table<Decision>('decisions')

export function proactiveRoutes(world: World) {
  const suggestions = suggestionsOf(world)
  const decisions = decisionsOf(world)
  const routes = new Hono<SignedIn>()

  routes.get('/suggestions', (c) => c.json(suggestions.all(c.var.userId)))
  routes.post('/suggestions/:id/confirm', (c) => {
    const found = findOwn(suggestions, c.var.userId, c.req.param('id'), '建议')
    const { title = found.reason, frequency, time = '09:00' } = found.suggestion ?? {}
    const scheduleText = `${frequency === 'once' ? '一次性' : '每天'} ${time}`
    const fields = { title, scheduleText, enabled: true, triggerType: 'time', nextRunAt: null }
    const task = scheduleTasksOf(world).insert(c.var.userId, fields)
    suggestions.remove(found)
    return c.json(task)
  })
  routes.post('/suggestions/:id/dismiss', (c) => {
    suggestions.remove(findOwn(suggestions, c.var.userId, c.req.param('id'), '建议'))
    return c.json({ message: 'ok' })
  })

  routes.get('/inbox', (c) => {
    const all = decisions.all(c.var.userId)
    return c.json({ decisions: all, episode: all.length ? { followUpUsed: false } : null })
  })
  routes.post('/decisions/:id/choose', async (c) => {
    const decision = findOwn(decisions, c.var.userId, c.req.param('id'), '选择')
    const optionId = asText((await readBody(c)).optionId)
    const option = decision.options.find(({ id }) => id === optionId)
    if (!option) throw badRequest('没有这个选项')
    decisions.update(decision, { chosenOptionId: optionId })
    return c.json({ execution: option.execution })
  })
  routes.post('/decisions/:id/undo', (c) => {
    const decision = findOwn(decisions, c.var.userId, c.req.param('id'), '选择')
    decisions.update(decision, { chosenOptionId: undefined })
    return c.json({ message: '已撤销，你可以再选一次' })
  })
  return routes
}
