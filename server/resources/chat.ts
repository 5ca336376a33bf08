/** The chat with 小汐: its history, and its replies as a stream of events. */
import { randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { asText, badRequest, isDiskFull, readBody, readNumber, Refusal } from '../answers.ts'
import { answerTo } from '../assistant/answerTo.ts'
import { activeTasks } from '../assistant/backgroundTasks.ts'
import { findScene, REFUSE } from '../assistant/scenes.ts'
import { Stage, type Turn } from '../assistant/Stage.ts'
import { creditsOf } from '../credits.ts'
import { recallGroup } from '../groups/groupWords.ts'
import { findMedia } from '../media.ts'
import {
  addMessage,
  describeMessage,
  isPrivate,
  mediaIdsOf,
  messagesOf,
  type Message,
  type MessageFields,
} from '../messages.ts'
import type { SignedIn } from '../session.ts'
import { SharedStream } from '../sharedStream.ts'
import { answerWish } from '../wishes/answerWish.ts'
import { listenTo, withoutCard } from '../wishes/listenTo.ts'
import { hear } from '../wishes/wishes.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'

export const MAIN_CHAT = 'chat'
/** How long a turn that has ended is still known by its `streamId`. */
const REPEATED_WITHIN_MS = 10 * 60_000

interface RunningTurn {
  stream: SharedStream
  stop: AbortController
}

/** Chats beside a diary or a goal ask for their history without a name, so they are kept in the main one. */
export const chatOf = (sessionId?: string | null) =>
  !sessionId || /^(diary|goal):/.test(sessionId) ? MAIN_CHAT : sessionId

export function chatRoutes(world: World) {
  const table = messagesOf(world)
  const routes = new Hono<SignedIn>()
  const turns = new Map<string, RunningTurn>()
  /** Over a slow link the stop may come before the question that it ends. */
  const stoppedAhead = new Set<string>()

  const chatMessages = (userId: string, sessionId?: string) =>
    table.all(userId).filter((each) => each.source === 'chat' && chatOf(each.sessionId) === chatOf(sessionId))

  const page = (c: Context, messages: Message[], end: number, limit: number) => {
    const start = Math.max(end - limit, 0)
    return c.json({
      messages: messages.slice(start, end).map((message) => describeMessage(world, c, message)),
      // A moment, not a message: that one may be deleted before the next page is asked for.
      nextCursor: start > 0 ? messages[start]!.timestamp : null,
      hasMore: start > 0,
    })
  }

  routes.get('/chat-history', (c) => {
    const messages = chatMessages(c.var.userId, c.req.query('sessionId'))
    const cursor = c.req.query('cursor')
    const isOlder = ({ timestamp }: Message) => !cursor || timestamp < cursor
    return page(c, messages, messages.map(isOlder).lastIndexOf(true) + 1, readNumber(c, 'limit', 30, 200) || 30)
  })
  routes.get('/chat-history/around', (c) => {
    const target = findOwn(table, c.var.userId, asText(c.req.query('messageId')), '消息')
    const messages = chatMessages(c.var.userId, target.sessionId ?? undefined)
    const limit = readNumber(c, 'limit', 30, 200) || 30
    const end = Math.min(messages.findIndex(({ id }) => id === target.id) + Math.ceil(limit / 2), messages.length)
    return page(c, messages, end, limit)
  })
  routes.get('/chat-history/since', (c) => {
    const { since = '', sessionId } = c.req.query()
    const limit = readNumber(c, 'limit', 100, 500) || 100
    // Cards change where they stand, such as that of a running task.
    const newer = chatMessages(c.var.userId, sessionId)
      .filter(({ updatedAt }) => updatedAt > since)
      .sort((a, b) => a.updatedAt.localeCompare(b.updatedAt))
    const messages = newer.slice(0, limit)
    return c.json({
      messages: [...messages]
        .sort((a, b) => a.createdAt.localeCompare(b.createdAt))
        .map((message) => describeMessage(world, c, message)),
      nextSince: messages.at(-1)?.updatedAt ?? since,
      truncated: newer.length > limit,
    })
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
    for (const message of table.all(c.var.userId))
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
      chatMessages(c.var.userId, c.req.param('id')).forEach((message) => table.remove(message))
      return c.json({ message: 'ok' })
    })

  routes.get('/async-tasks/active', (c) => c.json({ tasks: activeTasks(world, c.var.userId) }))

  routes.post('/chat/stop', async (c) => {
    const key = `${c.var.userId} ${asText((await readBody(c)).streamId)}`
    const turn = turns.get(key)
    if (turn) turn.stop.abort()
    else {
      stoppedAhead.add(key)
      setTimeout(() => stoppedAhead.delete(key), REPEATED_WITHIN_MS).unref()
    }
    return c.json({ message: 'ok' })
  })

  routes.get('/chat/stream', (c) => {
    const query = c.req.query()
    const { userId } = c.var
    const text = query.content ?? ''
    const key = `${userId} ${query.streamId ?? randomUUID()}`
    const repeated = turns.get(key)
    if (repeated) return repeated.stream.join()
    if (stoppedAhead.has(key)) {
      const nothing = new SharedStream()
      nothing.close()
      return nothing.join()
    }
    if (text.trim() === REFUSE) throw new Refusal(503, '小汐正在休息，请稍后再试', 'ASSISTANT_BUSY')
    const message = readUserMessage(query)
    const isKept = query.skipUserMessage === 'true'
    // Asked again, a question may name files that were deleted since.
    if (!isKept) findMedia(world, userId, mediaIdsOf(message))
    if (!isKept && !text.trim() && message.type === 'text') throw badRequest('内容不能为空')

    const turn: Turn = { userId, text, sessionId: chatOf(query.sessionId), origin: new URL(c.req.url).origin, query }
    const { replySuggestions, type: about, groupId } = readRecord(query.context)
    const wantsSuggestions = replySuggestions === true
    const ofGroup = about === 'group' ? (recallGroup(world, userId, groupId) ?? '') : ''
    const stop = new AbortController()
    const stream = new SharedStream()
    turns.set(key, { stream, stop })
    const answer = stream.join()
    const stage = new Stage(world, turn, stop.signal, stream.send, stream.loseConnection)

    const isAsked = ({ role, content }: Message) => isKept && role === 'user' && content.trim() === text.trim()
    /** Gives back its id: a question that is asked again, or put right, keeps it. */
    const keepUserMessage = (): string => {
      if (isKept) return chatMessages(userId, turn.sessionId).filter(isAsked).at(-1)?.id ?? key
      // Words that could not be stored ahead come with the question, while their files stand in the chat already.
      const ids = mediaIdsOf(message)
      const standsThere = (each: Message) => mediaIdsOf(each).some((id) => ids.includes(id))
      const { content, quotedMessageId, references } = message
      const isOnlyText = Boolean(text.trim()) && chatMessages(userId, turn.sessionId).some(standsThere)
      const kept: Partial<MessageFields> = isOnlyText ? { type: 'text', content, quotedMessageId, references } : message
      const { id, timestamp } = addMessage(world, userId, { ...kept, sessionId: turn.sessionId })
      stream.send({ type: 'user_message', data: { id, timestamp } })
      return id
    }
    const reply = async () => {
      const all = chatMessages(userId, turn.sessionId)
      // Asked again, it still answers what was said before it.
      const at = all.map(isAsked).lastIndexOf(true)
      const before = at < 0 ? all : all.slice(0, at)
      const { scene, rest = '' } = findScene(text) ?? {}
      const wishId = scene?.isEarly ? '' : keepUserMessage()
      await stage.wait(300)
      const hearing = listenTo(world, userId, text, before)
      const wish = scene ? undefined : hear(hearing)
      const turnsBefore = all.filter(({ role }) => role === 'user').length
      const { text: said, suggestions, ...offer } = answerTo(withoutCard(text), turnsBefore, hearing)
      if (scene) await scene.play(stage, rest)
      else await answerWish(stage, wish ?? { said: ofGroup + said, ...(!ofGroup && offer) }, wishId)
      creditsOf(world, userId).charge(1, 'chat')
      // They answer kind words, and would stand oddly below what was done.
      if (!scene?.endsOpen) stage.finish(wantsSuggestions && !wish ? suggestions : undefined)
    }
    void reply()
      .catch((error: unknown) => {
        if (stop.signal.aborted) return
        console.error('小汐的回复中断', error)
        const message = isDiskFull(error) ? '服务器的磁盘满了，腾出空间后请重试' : '小汐暂时无法回复'
        stream.send({ type: 'error', data: { message } })
      })
      .finally(() => {
        stream.close()
        setTimeout(() => turns.delete(key), REPEATED_WITHIN_MS).unref()
      })
    return answer
  })
  return routes
}

/** The user's turn as the message that will stand in the chat. */
function readUserMessage(query: Record<string, string>): Partial<MessageFields> {
  const references = readList(query.references) as { fileId?: string }[]
  const common = {
    content: query.content,
    ...(query.quotedMessageId && { quotedMessageId: query.quotedMessageId }),
    ...(references.length > 0 && { references }),
  }
  if (query.hasVoice) {
    const [minutes = 0, seconds = 0] = (query.voiceDuration ?? '').split(':').map(Number)
    const { voiceText, audioFileId } = query
    return { ...common, type: 'voice', duration: minutes * 60 + seconds, voiceText, audioFileId }
  }
  if (query.hasImage) {
    const imageFileIds = readList(query.imageFileIds) as string[]
    return { ...common, type: 'image', imageFileId: query.imageFileId, imageFileIds }
  }
  if (query.hasVideo) return { ...common, type: 'video', videoFileId: query.videoFileId }
  if (query.hasFile) return { ...common, type: 'file', fileFileId: query.fileId }
  if (query.hasLocation) {
    const { locationName, address } = query
    const place = { latitude: Number(query.latitude), longitude: Number(query.longitude), locationName, address }
    return { ...common, type: 'location', ...place }
  }
  return { ...common, type: 'text' }
}

function readJson(text = 'null'): unknown {
  try {
    return JSON.parse(text)
  } catch {
    throw badRequest('请求参数格式不正确')
  }
}
const readRecord = (text?: string) => (readJson(text) ?? {}) as Record<string, unknown>
const readList = (text?: string) => {
  const list = readJson(text)
  return Array.isArray(list) ? (list as unknown[]) : []
}
