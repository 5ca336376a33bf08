/** The team of experts for a goal: who belongs to it, and what they have discussed. */
import { Hono } from 'hono'
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { badRequest, notFound } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { addMessage } from '../messages.ts'
import { findOwn } from '../resources/collection.ts'
import { goalsOf, listGoals, type Goal } from '../resources/goals.ts'
import { findNotDeleted } from '../resources/trash.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { discussGoal, goalPrompt } from './discussGoal.ts'
import { baseTeamOf, EXPERT_LIBRARY, findExpert, teamOf, topicOf } from './experts.ts'

const MAX_RESIDENTS = 2
const MAX_MEMBERS = 4

export interface DiscussionFields {
  goalId: string
  status: string
  participants: object[]
  resolution: object
  /** What was added to the goal when the user accepted the experts' decision. */
  written?: { keyResults: number; todos: number }
  /** The id of the next discussion, if the user has rejected this one. */
  nextId?: string
}

export type Discussion = DiscussionFields & Stored

export const discussionsOf = (world: World) => world.records.table<DiscussionFields>('teamDiscussions')

/** If the user has rejected a discussion, returns the one that has replaced it. */
export function latestDiscussion(world: World, discussion: Discussion): Discussion {
  const next = discussionsOf(world).find(discussion.userId, discussion.nextId ?? '')
  return next ? latestDiscussion(world, next) : discussion
}

export const discussionCard = ({ id, participants, resolution }: Discussion, goal: Goal) => ({
  goalId: goal.id,
  discussionId: id,
  topic: topicOf(goal),
  participants,
  resolution,
  inviteCandidates: [],
})

const discussionsAbout = (world: World, { userId, id }: Goal) =>
  discussionsOf(world)
    .all(userId)
    .filter(({ goalId }) => goalId === id)

/** What a model is told when the user has opened the chat from a goal or from its team. */
export function goalOfChatPrompt({ world, turn }: ReplyWriter): string {
  const { goalId = '' } = JSON.parse(turn.query.context ?? '{}') as { goalId?: string }
  const goal = listGoals(world, turn.userId).find(({ id }) => id === goalId)
  if (!goal) return ''
  const latest = discussionsAbout(world, goal).at(-1)
  const resolved = latest && `智囊团最近的决议：${JSON.stringify(latest.resolution)}`
  return [`用户从这个目标（id ${goalId}）的页面来聊：`, goalPrompt(world, goal), resolved].filter(Boolean).join('\n')
}

export function goalTeamRoutes(world: World) {
  const goals = goalsOf(world)
  const discussions = discussionsOf(world)
  const findGoal = (userId: string, id: string) => findNotDeleted(goals, userId, id, '目标')
  const describeTeam = (goal: Goal) => ({
    ...teamOf(goal),
    discussions: discussionsAbout(world, goal)
      .reverse()
      .map(({ id, status, createdAt }) => ({ id, topic: topicOf(goal), status, createdAt })),
  })
  const describe = (discussion: Discussion, goal: Goal) => ({ ...discussion, topic: topicOf(goal) })

  return new Hono<SignedIn>()
    .get('/expert-agents', (c) => c.json(EXPERT_LIBRARY))
    .get('/expert-agents/:id', (c) => c.json(findExpert(c.req.param('id'))))
    .get('/goals/:goalId/team', (c) => c.json(describeTeam(findGoal(c.var.userId, c.req.param('goalId')))))
    .post('/goals/:goalId/team/residents', async (c) => {
      const goal = findGoal(c.var.userId, c.req.param('goalId'))
      const { id } = findExpert(asText((await readBody(c)).expertId))
      const residentIds = goal.residentIds ?? []
      const members = [...baseTeamOf(goal).map((each) => each.id), ...residentIds]
      if (members.includes(id)) throw badRequest('这位专家已经在团队里了')
      if (residentIds.length >= MAX_RESIDENTS || members.length >= MAX_MEMBERS) throw badRequest('席位已满')
      return c.json(describeTeam(goals.update(goal, { residentIds: [...residentIds, id] })), 201)
    })
    .delete('/goals/:goalId/team/residents/:id', (c) => {
      const goal = findGoal(c.var.userId, c.req.param('goalId'))
      const residentIds = (goal.residentIds ?? []).filter((id) => id !== c.req.param('id'))
      return c.json(describeTeam(goals.update(goal, { residentIds })))
    })
    .post('/goals/:goalId/team/discussions', async (c) => {
      const goal = findGoal(c.var.userId, c.req.param('goalId'))
      const discussion = discussions.insert(goal.userId, { goalId: goal.id, ...(await discussGoal(world, goal)) })
      // On the card the user accepts the resolution, or asks for another discussion.
      const card = { type: 'team', ...discussionCard(discussion, goal) }
      addMessage(world, goal.userId, { role: 'assistant', type: 'card', card })
      return c.json(describe(discussion, goal), 201)
    })
    .get('/goals/:goalId/team/discussions/:id', (c) => {
      const goal = findGoal(c.var.userId, c.req.param('goalId'))
      const discussion = findOwn(discussions, c.var.userId, c.req.param('id'), '讨论')
      if (discussion.goalId !== goal.id) throw notFound('讨论')
      return c.json(describe(discussion, goal))
    })
}
