import { Hono, type Context } from 'hono'
import { resolveSessionId } from '../cloudtasks/jobs.ts'
import { badRequest } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { findMedia } from '../media.ts'
import {
  addMessage,
  changesSince,
  describeMessage,
  mediaIdsOf,
  messagesOf,
  type Message,
  type MessageFields,
} from '../messages.ts'
import type { SignedIn } from '../session.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { findOwn, withoutServerFields } from './collection.ts'
import { isJotting } from './notes.ts'

export function messageRoutes(world: World) {
  const table = messagesOf(world)
  const routes = new Hono<SignedIn>()
  const find = (userId: string, id: string) => findOwn(table, userId, id, '消息')
  const describe = (c: Context, message: Message) => describeMessage(world, c, message)
  const describeAll = (c: Context, messages: Message[]) => messages.map((message) => describe(c, message))
  const jottings = (userId: string, goalId?: string) =>
    table
      .all(userId)
      .filter((message) => isJotting(message) && (!goalId || message.goalId === goalId))
      .reverse()

  routes.get('/', (c) => {
    const { source } = c.req.query()
    const sessionId = resolveSessionId(world, c.var.userId, c.req.query('sessionId'))
    const isAsked = (message: Message) =>
      (!source || message.source === source) && (!sessionId || message.sessionId === sessionId)
    const offset = readNumber(c, 'offset', 0, Infinity)
    const messages = table.all(c.var.userId).filter(isAsked).reverse()
    return c.json(describeAll(c, messages.slice(offset, offset + readNumber(c, 'limit', 50))))
  })
  routes.get('/today', (c) => {
    const { day } = userClock(world, c.var.userId)
    const messages = jottings(c.var.userId).filter(({ createdAt }) => day(createdAt) === day())
    return c.json(describeAll(c, messages))
  })
  routes.get('/recent', (c) => {
    const messages = jottings(c.var.userId, c.req.query('goalId'))
    const offset = readNumber(c, 'offset', 0, Infinity)
    return c.json({
      messages: describeAll(c, messages.slice(offset, offset + readNumber(c, 'limit', 50))),
      total: messages.length,
    })
  })
  /** The messages that were created, changed or deleted after the time `since`, on any device. */
  routes.get('/since', (c) => {
    const { since = '', source, goalId } = c.req.query()
    const isAsked = (message: Message) =>
      (!source || message.source === source) && (!goalId || message.goalId === goalId)
    const messages = table.all(c.var.userId).filter(isAsked)
    const limit = readNumber(c, 'limit', 100)
    const { changed, ...rest } = changesSince(world, c.var.userId, messages, since, limit)
    return c.json({ messages: describeAll(c, changed), ...rest })
  })
  routes.get('/:id', (c) => c.json(describe(c, find(c.var.userId, c.req.param('id')))))
  routes.delete('/:id', (c) => {
    table.remove(find(c.var.userId, c.req.param('id')))
    return c.json({ message: 'ok' })
  })
  for (const type of ['text', 'voice', 'image', 'video', 'file', 'location', 'directory'])
    routes.post(`/${type}`, async (c) => {
      const body = withoutServerFields(await readBody<MessageFields>(c))
      findMedia(world, c.var.userId, mediaIdsOf(body))
      if (body.references !== undefined && !Array.isArray(body.references)) throw badRequest('附件格式不正确')
      if (type === 'text' && !asText(body.content).trim() && !body.references?.length) throw badRequest('内容不能为空')
      const known = body.clientId && table.all(c.var.userId).find(({ clientId }) => clientId === body.clientId)
      const sessionId = resolveSessionId(world, c.var.userId, body.sessionId ?? '') || null
      const message = known || addMessage(world, c.var.userId, { ...body, sessionId, role: 'user', type })
      return c.json(describe(c, message), known ? 200 : 201)
    })
  for (const [path, fields] of [
    ['content', ['content', 'confirmedVoiceName']],
    ['voice-text', ['voiceText']],
  ] as const)
    routes.patch(`/:id/${path}`, async (c) => {
      const body = await readBody<MessageFields>(c)
      const changes = Object.fromEntries(fields.filter((name) => name in body).map((name) => [name, body[name]]))
      return c.json(describe(c, table.update(find(c.var.userId, c.req.param('id')), changes)))
    })
  routes.patch('/:id/feedback', async (c) => {
    const { rating, reasons = [], comment = '' } = await readBody(c)
    const feedback = { rating, reasons, comment }
    table.update(find(c.var.userId, c.req.param('id')), { feedback })
    return c.json(feedback)
  })
  return routes
}
