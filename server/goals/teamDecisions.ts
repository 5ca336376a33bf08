import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { asText, readBody } from '../http/readRequest.ts'
import { findOwn } from '../resources/collection.ts'
import { goalsOf } from '../resources/goals.ts'
import { newTodo, todosOf } from '../resources/todos.ts'
import { findNotDeleted } from '../resources/trash.ts'
import type { SignedIn } from '../session.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { discussGoal } from './discussGoal.ts'
import { discussionCard, discussionsOf, latestDiscussion } from './goalTeams.ts'

interface Resolution {
  advice?: string
  actions?: { title: string; kr?: string }[]
}

/** The user accepts what the experts have decided, or rejects it with a remark. */
export const teamDecisionRoutes = (world: World) =>
  new Hono<SignedIn>().post('/goals/:goalId/team/discussions/:id/confirm', async (c) => {
    const { userId } = c.var
    const goals = goalsOf(world)
    const discussions = discussionsOf(world)
    const goal = findNotDeleted(goals, userId, c.req.param('goalId'), '目标')
    const named = findOwn(discussions, userId, c.req.param('id'), '讨论')
    const { action, rediscussIssue } = await readBody(c)
    const discussion = latestDiscussion(world, named)
    if (discussion.written) return c.json({ written: discussion.written })
    // The user has accepted an outdated card and hasn't read the latest decision yet. So nothing is accepted, and the
    // server returns the latest card.
    if (action === 'accept' && discussion !== named) return c.json(discussionCard(discussion, goal))
    if (action === 'rediscuss') {
      const talk = await discussGoal(world, goal, { remark: asText(rediscussIssue), resolution: discussion.resolution })
      const next = discussions.insert(userId, { goalId: goal.id, ...talk })
      discussions.update(discussion, { nextId: next.id })
      return c.json(discussionCard(next, goal))
    }
    const { actions = [] } = discussion.resolution as Resolution
    const known = goal.keyResults.map(({ text }) => text)
    const added = new Set(actions.map(({ kr, title }) => kr ?? title).filter((text) => !known.includes(text)))
    const keyResults = [...added].map((text, at) => ({
      id: randomUUID(),
      text,
      completed: false,
      order: known.length + at,
    }))
    goals.update(goal, { keyResults: [...goal.keyResults, ...keyResults], lastUpdate: new Date().toISOString() })
    const date = userClock(world, userId).day()
    actions.forEach(({ title }, order) => todosOf(world).insert(userId, newTodo({ title, date, order }, goal.id)))
    const written = { keyResults: keyResults.length, todos: actions.length }
    discussions.update(discussion, { status: 'accepted', written })
    return c.json({ written })
  })
