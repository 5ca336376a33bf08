/** What 小汐 offers on its own initiative: scheduled tasks, and questions with prepared answers. */
import { Hono } from 'hono'
import { addScheduledTask, describeScheduledTask, scheduledTasksOf } from '../cloudtasks/scheduled/tasks.ts'
import { messagesOf } from '../messages.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'
import { decisionRoutes, decisionsOf } from './decisions.ts'
import { habitsOf } from './habits.ts'

interface Suggestion {
  clientId?: string
  reason: string
  /** The timed task that the user gets by confirming. */
  suggestion?: { title: string; frequency: string; daysOfWeek?: number[]; time: string; scheduleText?: string }
}

export const suggestionsOf = (world: World) => world.records.table<Suggestion>('suggestions')

/** Whether the user already has a timed task or a habit for a todo with this title. */
export function isCovered(world: World, userId: string, title: string): boolean {
  const tasks = scheduledTasksOf(world).all(userId)
  const habits = habitsOf(world).all(userId)
  const texts = [...tasks.flatMap((task) => [task.title, task.requirement]), ...habits.map(({ name }) => name)]
  return texts.some((text) => text.includes(title) || title.includes(text))
}

/** The suggestions that wait for an answer, without those for which the user has made a task or habit meanwhile. */
export const openSuggestions = (world: World, userId: string) =>
  suggestionsOf(world)
    .all(userId)
    .filter(({ suggestion }) => !suggestion || !isCovered(world, userId, suggestion.title))

export function proactiveRoutes(world: World) {
  const suggestions = suggestionsOf(world)
  const routes = new Hono<SignedIn>()

  routes.get('/suggestions', (c) => c.json(openSuggestions(world, c.var.userId)))
  routes.post('/suggestions/:id/confirm', (c) => {
    const found = findOwn(suggestions, c.var.userId, c.req.param('id'), '建议')
    const { title, ...schedule } = found.suggestion ?? { title: found.reason, time: '09:00' }
    const task = addScheduledTask(world, c.var.userId, { ...schedule, title, requirement: `提醒我${title}` })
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
