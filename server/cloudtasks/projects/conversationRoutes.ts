/** The routes of a project's conversations and their turns. */
import { Hono, type Context } from 'hono'
import { readBody } from '../../http/readRequest.ts'
import { findOwn } from '../../resources/collection.ts'
import type { SignedIn } from '../../session.ts'
import type { World } from '../../World.ts'
import { findThread, jobsOf } from '../jobs.ts'
import { reply } from '../replies.ts'
import { readRequest } from '../requests.ts'
import { cancel } from '../rounds.ts'
import { conversationsOf, describeWithTurns, startTurn, steerConversation } from './conversations.ts'

export function projectConversationRoutes(world: World) {
  const find = (c: Context<SignedIn>) => findOwn(conversationsOf(world), c.var.userId, c.req.param('id')!, '项目会话')
  return new Hono<SignedIn>()
    .get('/:id', (c) => c.json(describeWithTurns(world, find(c))))
    .post('/:id/turns', async (c) => {
      const request = readRequest(world, c.var.userId, await readBody(c))
      return c.json(startTurn(world, find(c), request), 201)
    })
    .post('/:id/steerings', async (c) => {
      const request = readRequest(world, c.var.userId, await readBody(c))
      return c.json(steerConversation(world, find(c), request))
    })
}

export const projectTurnRoutes = (world: World) =>
  new Hono<SignedIn>()
    .post('/:id/cancel', (c) => {
      cancel(world, findOwn(jobsOf(world), c.var.userId, c.req.param('id'), '这一轮'))
      return c.json({ message: 'ok' })
    })
    .post('/:id/question-reply', async (c) => {
      const body = await readBody(c)
      reply(world, findThread(world, c.var.userId, c.req.param('id')), body)
      return c.json({ message: 'ok' })
    })
