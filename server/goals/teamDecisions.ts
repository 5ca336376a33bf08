import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { asText, readBody } from '../answers.ts'
import { findOwn } from '../resources/collection.ts'
import { goalsOf } from '../resources/goals.ts'
import { newTodo, todosOf } from '../resources/todos.ts'
import { findLiving } from '../resources/trash.ts'
import type { SignedIn } from '../session.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { discuss } from './experts.ts'
import { discussionsOf } from './goalTeams.ts'

interface Resolution {
  advice?: string
  actions?: { title: string; kr?: string }[]
}

/** The user takes over what the experts resolved, or sends them back with a remark. */
export const teamDecisionRoutes = (world: World) =>
  new Hono<SignedIn>().post('/goals/:goalId/team/discussions/:id/confirm', async (c) => {
    const { userId } = c.var
    const goals = goalsOf(world)
    const discussions = discussionsOf(world)
    const goal = findLiving(goals, userId, c.req.param('goalId'), '目标')
    const discussion = findOwn(discussions, userId, c.req.param('id'), '讨论')
    const { action, rediscussIssue } = await readBody(c)
    if (action === 'rediscuss') {
      const again = discuss(goal)
      const remark = asText(rediscussIssue)
      const resolution = { ...again.resolution, advice: `按你说的「${remark}」：${again.resolution.advice}` }
      const { id, ...fields } = discussions.insert(userId, { goalId: goal.id, ...again, resolution })
      return c.json({ ...fields, discussionId: id, inviteCandidates: [] })
    }
    if (discussion.written) return c.json({ written: discussion.written })
    const { actions = [] } = discussion.resolution as Resolution
    const known = goal.keyResults.map(({ text }) => text)
    const added = actions.filter(({ kr, title }) => !known.includes(kr ?? title))
    const keyResults = added.map(({ kr, title }, at) => ({
      id: randomUUID(),
      text: kr ?? title,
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
