/** What 小汐 offers on its own initiative: scheduled tasks, and questions with prepared answers. */
import { Hono } from 'hono'
import { addScheduledTask, describeScheduledTask } from '../cloudtasks/scheduled/tasks.ts'
import { messagesOf } from '../messages.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'
import { decisionRoutes, decisionsOf } from './decisions.ts'

interface Suggestion {
  reason: string
  suggestion?: { title: string; frequency: string; time: string }
}

export const suggestionsOf = (world: World) => world.records.table<Suggestion>('suggestions')

export function proactiveRoutes(world: World) {
  const suggestions = suggestionsOf(world)
  const routes = new Hono<SignedIn>()

  routes.get('/suggestions', (c) => c.json(suggestions.all(c.var.userId)))
  routes.post('/suggestions/:id/confirm', (c) => {
    const found = findOwn(suggestions, c.var.userId, c.req.param('id'), '建议')
    const { title = found.reason, frequency, time = '09:00' } = found.suggestion ?? {}
    const task = addScheduledTask(world, c.var.userId, { title, requirement: found.reason, frequency, time })
    suggestions.remove(found)
    return c.json(describeScheduledTask(task))
  })
  routes.post('/suggestions/:id/dismiss', (c) => {
    suggestions.remove(findOwn(suggestions, c.var.userId, c.req.param('id'), '建议'))
    return c.json({ message: 'ok' })
  })

  routes.get('/inbox', (c) => {
    const open = decisionsOf(world)
      .all(c.var.userId)
      .filter(({ isInAnswer }) => !isInAnswer)
    const followUpUsed = messagesOf(world)
      .all(c.var.userId)
      .some(({ content }) => content?.includes('聊聊刚才那条建议'))
    return c.json({ decisions: open, episode: open.length ? { followUpUsed } : null })
  })
  routes.route('/decisions', decisionRoutes(world))
  return routes
}
