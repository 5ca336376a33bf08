/** The routes of a project's conversations and their turns. */
import { Hono } from 'hono'
import { asText, badRequest, notFound, readBody } from '../../answers.ts'
import { readAttachments } from '../../media.ts'
import { findOwn } from '../../resources/collection.ts'
import type { SignedIn } from '../../session.ts'
import type { World } from '../../World.ts'
import { jobsOf } from '../jobs.ts'
import { answerQuestions } from '../replies.ts'
import { cancel } from '../rounds.ts'
import {
  conversationsOf,
  describeThread,
  describeTurn,
  readRequest,
  startTurn,
  steer,
  turnsOf,
} from './conversations.ts'

export function projectConversationRoutes(world: World) {
  const find = (userId: string, id: string) => findOwn(conversationsOf(world), userId, id, '项目会话')
  return new Hono<SignedIn>()
    .get('/:id', (c) => c.json(describeThread(world, find(c.var.userId, c.req.param('id')))))
    .post('/:id/turns', async (c) => {
      const { userId } = c.var
      const body = await readBody(c)
      const fileIds = readAttachments(world, userId, body)
      return c.json(startTurn(world, find(userId, c.req.param('id')), readRequest(body, fileIds)), 201)
    })
    .post('/:id/steerings', async (c) => {
      const body = await readBody(c)
      const clientId = asText(body.clientId)
      if (!clientId) throw badRequest('缺少消息编号')
      return c.json(steer(world, find(c.var.userId, c.req.param('id')), { ...readRequest(body, []), clientId }))
    })
}

export function projectTurnRoutes(world: World) {
  const find = (userId: string, id: string) => {
    const turn = jobsOf(world).find(userId, id)
    if (!turn?.conversationId) throw notFound('这一轮')
    return { root: turn, jobs: [turn], latest: turn }
  }
  return new Hono<SignedIn>()
    .post('/:id/cancel', (c) => {
      const thread = find(c.var.userId, c.req.param('id'))
      const { id, conversationId = '' } = thread.root
      cancel(world, thread, id)
      const conversation = findOwn(conversationsOf(world), c.var.userId, conversationId, '项目会话')
      const turns = turnsOf(world, conversation)
      const at = turns.findIndex((turn) => turn.id === id)
      return c.json({ turn: describeTurn(world, turns[at]!, at + 1) })
    })
    .post('/:id/question-reply', async (c) => {
      const { requestId, answers } = await readBody(c)
      answerQuestions(world, find(c.var.userId, c.req.param('id')), asText(requestId), answers)
      return c.json({ message: 'ok' })
    })
}
