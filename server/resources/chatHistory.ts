/** The history of the chat with 小汐, page by page, and the list of all chats. */
import { Hono, type Context } from 'hono'
import { activeTasks, failedTaskIds } from '../assistant/backgroundTasks.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { changesSince, describeMessage, isPrivate, messagesByTime, messagesOf, type Message } from '../messages.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'

export const MAIN_CHAT = 'chat'

/**
 * The id of the chat in which a message is stored. Messages about a diary or a goal are stored in the main chat, because
 * the app loads their history without a session id.
 */
export const chatOf = (sessionId?: string | null) =>
  !sessionId || /^(diary|goal):/.test(sessionId) ? MAIN_CHAT : sessionId

export const chatMessages = (world: World, userId: string, sessionId?: string): Message[] =>
  messagesByTime(world, userId).filter((each) => each.source === 'chat' && chatOf(each.sessionId) === chatOf(sessionId))

export function chatHistoryRoutes(world: World) {
  const table = messagesOf(world)
  const routes = new Hono<SignedIn>()

  const page = (c: Context, messages: Message[], end: number, limit: number) => {
    const start = Math.max(end - limit, 0)
    return c.json({
      messages: messages.slice(start, end).map((message) => describeMessage(world, c, message)),
      // A timestamp, not a message id, because the message may be deleted before the next page is requested.
      nextCursor: start > 0 ? messages[start]!.timestamp : null,
      hasMore: start > 0,
    })
  }

  routes.get('/chat-history', (c) => {
    const messages = chatMessages(world, c.var.userId, c.req.query('sessionId'))
    const cursor = c.req.query('cursor')
    const isOlder = ({ timestamp }: Message) => !cursor || timestamp < cursor
    return page(c, messages, messages.map(isOlder).lastIndexOf(true) + 1, readNumber(c, 'limit', 30, 200) || 30)
  })
  routes.get('/chat-history/around', (c) => {
    const target = findOwn(table, c.var.userId, asText(c.req.query('messageId')), '消息')
    const messages = chatMessages(world, c.var.userId, target.sessionId ?? undefined)
    const limit = readNumber(c, 'limit', 30, 200) || 30
    const end = Math.min(messages.findIndex(({ id }) => id === target.id) + Math.ceil(limit / 2), messages.length)
    return page(c, messages, end, limit)
  })
  routes.get('/chat-history/since', (c) => {
    const { since = '', sessionId } = c.req.query()
    const limit = readNumber(c, 'limit', 100, 500) || 100
    const messages = chatMessages(world, c.var.userId, sessionId)
    // Includes changed messages, such as the card of a running task.
    const { changed, ...rest } = changesSince(world, c.var.userId, messages, since, limit)
    const byTime = changed.sort((a, b) => a.createdAt.localeCompare(b.createdAt))
    return c.json({ messages: byTime.map((message) => describeMessage(world, c, message)), ...rest })
  })
  routes.delete('/messages/:id', (c) => {
    table.remove(findOwn(table, c.var.userId, c.req.param('id'), '消息'))
    return c.json({ message: 'ok' })
  })
  routes.post('/messages/:id/voice-text', async (c) => {
    const message = findOwn(table, c.var.userId, c.req.param('id'), '消息')
    const voiceText = asText((await readBody(c)).voiceText)
    return c.json(describeMessage(world, c, table.update(message, { voiceText })))
  })

  routes.get('/sessions', (c) => {
    const latest = new Map<string, Message>()
    for (const message of messagesByTime(world, c.var.userId))
      if (message.source === 'chat') latest.set(chatOf(message.sessionId), message)
    const sessions = [...latest].map(([id, message]) => ({
      id,
      lastMessage: isPrivate(world, message) ? '' : message.content,
      updatedAt: message.createdAt,
    }))
    return c.json(sessions.sort((a, b) => b.updatedAt.localeCompare(a.updatedAt)))
  })
  for (const path of ['/sessions/:id', '/sessions/:id/messages'])
    routes.delete(path, (c) => {
      table.removeMany(chatMessages(world, c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })

  routes.get('/async-tasks/active', (c) => {
    const { userId } = c.var
    return c.json({ tasks: activeTasks(world, userId), failedIds: failedTaskIds(world, userId) })
  })
  return routes
}
