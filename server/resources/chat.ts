/** Receives what the user sends in the chat with 小汐, and streams the reply as events. */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { answerMessage } from '../assistant/answerMessage.ts'
import { ReplyWriter, type Turn } from '../assistant/ReplyWriter.ts'
import { creditsOf } from '../credits.ts'
import { ApiError, badRequest, errorMessageOf } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { SharedStream } from '../http/sharedStream.ts'
import { findMedia } from '../media.ts'
import { addMessage, mediaIdsOf, type Message, type MessageFields } from '../messages.ts'
import { findScene, REFUSE } from '../scenes/scenes.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { chatMessages, chatOf } from './chatHistory.ts'

/** How long a finished reply is remembered. A repeated request with the same `streamId` gets the same reply. */
const REPEATED_WITHIN_MS = 10 * 60_000

/** The most answers that a user can wait for at once. It is limited because all users share the model. */
const MAX_CONCURRENT = 10

interface RunningTurn {
  stream: SharedStream
  stop: AbortController
}

export function chatRoutes(world: World) {
  const routes = new Hono<SignedIn>()
  const turns = new Map<string, RunningTurn>()
  /**
   * Questions that the user stopped before they reached the server, as can happen on a slow connection. They aren't
   * answered.
   */
  const stoppedAhead = new Set<string>()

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
    const running = [...turns].filter(([name, { stream }]) => name.startsWith(`${userId} `) && !stream.isOver)
    if (running.length >= MAX_CONCURRENT) throw new ApiError(429, '前面几句还没有答完，请稍后再发', 'ASSISTANT_BUSY')
    if (world.playsScenes && text.trim() === REFUSE)
      throw new ApiError(503, '小汐正在休息，请稍后再试', 'ASSISTANT_BUSY')
    const message = readUserMessage(query)
    const isKept = query.skipUserMessage === 'true'
    // Files aren't checked when a question is asked again: they may have been deleted since.
    if (!isKept) findMedia(world, userId, mediaIdsOf(message))
    if (!isKept && !text.trim() && message.type === 'text') throw badRequest('内容不能为空')

    const turn: Turn = { userId, text, sessionId: chatOf(query.sessionId), origin: new URL(c.req.url).origin, query }
    const context = readRecord(query.context)
    const stop = new AbortController()
    const stream = new SharedStream()
    turns.set(key, { stream, stop })
    const answer = stream.join()
    const writer = new ReplyWriter(world, turn, stop.signal, stream.send, stream.loseConnection)

    const isAsked = ({ role, content }: Message) => isKept && role === 'user' && content.trim() === text.trim()
    /**
     * Stores the user's message and returns its id. A question that is asked again or corrected is already stored, and
     * keeps its id.
     */
    const keepUserMessage = (): string => {
      if (isKept) return chatMessages(world, userId, turn.sessionId).filter(isAsked).at(-1)?.id ?? key
      // The app has usually sent the files already, each as a message of its own. Then the new message contains only the
      // text, so that the user doesn't see the files twice.
      const ids = mediaIdsOf(message)
      const standsThere = (each: Message) => mediaIdsOf(each).some((id) => ids.includes(id))
      const { content, quotedMessageId, references } = message
      const isOnlyText = Boolean(text.trim()) && chatMessages(world, userId, turn.sessionId).some(standsThere)
      const kept: Partial<MessageFields> = isOnlyText ? { type: 'text', content, quotedMessageId, references } : message
      const { id, timestamp } = addMessage(world, userId, { ...kept, sessionId: turn.sessionId })
      stream.send({ type: 'user_message', data: { id, timestamp } })
      return id
    }
    const reply = async () => {
      const all = chatMessages(world, userId, turn.sessionId)
      const named = [...readList(query.imageFileIds), ...readList(query.fileIds), query.videoFileId].filter(Boolean)
      const isNamed = (each: Message) => mediaIdsOf(each).some((id) => named.includes(id))
      // If a question is asked again, the assistant doesn't read the messages after it, except for those that
      // contain the question's files.
      const at = all.map(isAsked).lastIndexOf(true)
      const before = at < 0 ? all : [...all.slice(0, at), ...all.slice(at + 1).filter(isNamed)]
      const { scene, rest = '' } = findScene(world, text) ?? {}
      const messageId = scene?.isEarly ? '' : keepUserMessage()
      writer.start()
      await writer.wait(300)
      let suggestions: string[] | undefined
      if (scene) await scene.play(writer, rest)
      else
        suggestions = await answerMessage(writer, {
          before,
          messageId,
          hasFiles: named.length > 0,
          groupId: context.groupId,
        })
      creditsOf(world, userId).charge(1, 'chat')
      if (!scene?.endsOpen) writer.finish(context.replySuggestions === true ? suggestions : undefined)
    }
    void reply()
      .catch(async (error: unknown) => {
        if (stop.signal.aborted) return
        const message = errorMessageOf(error, '小汐的回复中断', '小汐暂时无法回复')
        if (stream.hasListeners) return stream.send({ type: 'error', data: { message } })
        // If the page was closed, the error message is stored as the reply, so that the user sees it in the chat later.
        await writer.say(`${writer.reply.content && '\n\n'}${message}。`)
        writer.finish()
      })
      .finally(() => {
        stream.close()
        setTimeout(() => turns.delete(key), REPEATED_WITHIN_MS).unref()
      })
    return answer
  })
  return routes
}

/** The user's question as it is stored in the chat. */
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
