/** The messages of a group: read, written, taken back, shared. */
import { Hono, type Context } from 'hono'
import { withoutSecrets } from '../../src/markdown/secrets/withoutSecrets.ts'
import { textWithBlocks } from '../assistant/blocks.ts'
import { ApiError, badRequest, notFound } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { findMedia, mediaOf } from '../media.ts'
import { mediaIdsOf, messagesByTime, type Message } from '../messages.ts'
import { findOwn } from '../resources/collection.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { webPagesOf } from '../resources/webPages.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { PREVIEWS } from './describeGroup.ts'
import { describeGroupMessage } from './describeGroupMessage.ts'
import { UNTITLED } from './groupMessageText.ts'
import {
  findGroup,
  findShared,
  groupMessagesOf,
  groupsOf,
  memberOf,
  publicProfileOf,
  type Group,
  type GroupMessage,
  type GroupMessageFields,
  type Member,
} from './groupRecords.ts'
import type { GroupRooms } from './GroupRooms.ts'

const RECALL_MS = 120_000
/** When a member reads many messages at once, only this many read receipts are sent to their authors immediately. */
const RECEIPTS = 50
/** The pages of all members have to display a message, and a text of megabytes would freeze them. */
const MAX_LENGTH = 20_000
const FILE_FIELDS = { image: 'imageFileId', video: 'fileId', file: 'fileId', voice: 'audioFileId' } as const

/**
 * Stores a message with a later time than the previous one, even if both arrive in the same millisecond. If the times
 * were equal, a member who has read only the previous message would never see the new one as unread.
 */
export function keepMessage(world: World, group: Group, fields: GroupMessageFields): GroupMessage {
  const messages = groupMessagesOf(world)
  const last = messages.all(group.id).at(-1)
  const createdAt = new Date(Math.max(Date.now(), last ? Date.parse(last.createdAt) + 1 : 0)).toISOString()
  return messages.insert(group.id, { ...fields, createdAt })
}

/** Whether the message shows one of these files, pages or authors. */
const showsAny = ({ fileId = '', pageToken = '', authorId, share }: GroupMessage, ids: ReadonlySet<string>): boolean =>
  [fileId, pageToken, authorId].some((id) => ids.has(id)) ||
  !!share?.messages.some(({ fileIds }) => fileIds?.some((id) => ids.has(id)))

/**
 * When a member gets a new name, only this many messages are sent again. With years of messages, `GroupRooms` would close
 * the streams.
 */
const MESSAGES_WITH_NEW_NAME = 200

const readWords = (value: unknown): string => asText(value).slice(0, MAX_LENGTH)

export function groupMessageRoutes(world: World, rooms: GroupRooms) {
  const messages = groupMessagesOf(world)
  const routes = new Hono<SignedIn>()
  const find = (c: Context<SignedIn>) => findGroup(world, c.var.userId, c.req.param('id') ?? '')
  const describe = (c: Context, message: GroupMessage) => describeGroupMessage(world, c, message)
  /** Checks the membership after the body has arrived, because the author may have been removed meanwhile. */
  const post = (c: Context<SignedIn>, fields: GroupMessageFields) => {
    const group = find(c)
    const message = describe(c, keepMessage(world, group, fields))
    rooms.broadcast(group.id, 'message_created', message)
    return message
  }

  /**
   * Sends the messages with these files, pages or authors to the open rooms again, and those that quote them. Looks only
   * at the `newest` messages of each room.
   */
  const sendAgain = (ids: ReadonlySet<string>, newest = Infinity) => {
    for (const { groupId, c } of rooms.openRooms()) {
      const all = messages.all(groupId).slice(-newest)
      const showing = new Set(all.filter((message) => showsAny(message, ids)).map(({ id }) => id))
      for (const message of all)
        if (showing.has(message.id) || showing.has(message.quotedMessageId ?? ''))
          rooms.broadcast(groupId, 'message_created', describe(c, message))
    }
  }
  // Members can delete, restore, rename or hide what they have shared.
  world.records.watch('media', (ids) => sendAgain(ids))
  world.records.watch('webPages', (ids) => sendAgain(ids))
  // Most changes of an account don't concern the other members, only a new name or picture does.
  const profiles = new Map<string, string>()
  world.records.watch('accounts', (ids) => {
    const isNew = (id: string) => profiles.get(id) !== JSON.stringify(publicProfileOf(world, id))
    const renamed = [...ids].filter(isNew)
    renamed.forEach((id) => profiles.set(id, JSON.stringify(publicProfileOf(world, id))))
    if (renamed.length) sendAgain(new Set(renamed), MESSAGES_WITH_NEW_NAME)
  })

  routes.post('/:id/read', (c) => {
    const group = find(c)
    const { userId } = c.var
    const all = messages.all(group.id)
    const before = memberOf(group, userId)?.readAt ?? ''
    const readAt = all.at(-1)?.createdAt ?? before
    if (readAt > before) {
      const mark = (member: Member) => (member.userId === userId ? { ...member, readAt } : member)
      groupsOf(world).update(group, { members: group.members.map(mark) })
      // Sends the messages to their authors again, who then see the new number of readers.
      all
        .filter(({ role, createdAt, authorId }) => role === 'user' && createdAt > before && authorId !== userId)
        .slice(-RECEIPTS)
        .forEach((message) => rooms.broadcast(group.id, 'message_created', describe(c, message), message.authorId))
    }
    return c.json({ message: 'ok' })
  })

  const page = (c: Context, all: GroupMessage[], end: number, limit: number) => {
    const start = Math.max(end - limit, 0)
    const shown = all.slice(start, end).map((message) => describe(c, message))
    return c.json({ messages: shown, nextCursor: start > 0 ? all[start]!.id : null, hasMore: start > 0 })
  }
  routes.get('/:id/messages', (c) => {
    const all = messages.all(find(c).id)
    const cursor = c.req.query('cursor')
    const end = cursor ? all.findIndex(({ id }) => id === cursor) : all.length
    return page(c, all, Math.max(end, 0), readNumber(c, 'limit', 30, 200) || 30)
  })
  routes.get('/:id/messages/around', (c) => {
    const all = messages.all(find(c).id)
    const target = all.findIndex(({ id }) => id === c.req.query('messageId'))
    if (target < 0) throw notFound('消息')
    // Returns all messages from shortly before the target up to the newest one, because the app can load older messages
    // later, but no newer ones.
    return page(c, all, all.length, all.length - target + 15)
  })
  /**
   * Explains why a file or page of another member can't be sent again. The user can open it, so "not found" would be
   * wrong.
   */
  const refuseFriends = (c: Context<SignedIn>, table: Parameters<typeof findShared>[1], id: string) => {
    if (findShared(world, table, c.var.userId, id))
      throw new ApiError(403, '这是群友分享的，请先下载，再发到群里', 'NOT_AUTHOR')
  }
  routes.post('/:id/messages', async (c) => {
    const body = await readBody(c)
    const type = asText(body.type)
    const content = readWords(body.content)
    const common = { role: 'user', type, content, authorId: c.var.userId } as const
    const quotedMessageId = asText(body.quotedMessageId) || undefined
    if (type === 'text') {
      // The long transcript of a recording is cut instead. If it was refused, the recording would never be delivered.
      if (asText(body.content).length > MAX_LENGTH) throw badRequest('内容超过 2 万字，请分段发送')
      if (!content.trim()) throw badRequest('内容不能为空')
      return c.json(post(c, { ...common, quotedMessageId }), 201)
    }
    if (!(type in FILE_FIELDS)) throw badRequest('不支持的消息类型')
    const fileId = asText(body[FILE_FIELDS[type as keyof typeof FILE_FIELDS]])
    refuseFriends(c, mediaOf(world), fileId)
    findMedia(world, c.var.userId, [fileId])
    const voice = type === 'voice' && { duration: Number(body.duration) || 0, voiceText: readWords(body.voiceText) }
    return c.json(post(c, { ...common, ...voice, fileId, quotedMessageId }), 201)
  })
  const findMessage = (c: Context<SignedIn>) => findOwn(messages, find(c).id, c.req.param('messageId') ?? '', '消息')
  const refuseOthers = ({ authorId }: GroupMessage, c: Context<SignedIn>) => {
    if (authorId !== c.var.userId) throw new ApiError(403, '只能操作自己的消息', 'NOT_AUTHOR')
  }
  routes.delete('/:id/messages/:messageId', (c) => {
    const message = findMessage(c)
    if (memberOf(find(c), c.var.userId)?.role !== 'owner') refuseOthers(message, c)
    messages.remove(message)
    rooms.broadcast(message.userId, 'message_deleted', { messageId: message.id })
    return c.json({ message: 'ok' })
  })
  routes.post('/:id/messages/:messageId/recall', (c) => {
    const message = findMessage(c)
    refuseOthers(message, c)
    // If the message is already recalled, this is a repeated request, which may arrive after the two minutes.
    if (!message.recalled && Date.parse(message.createdAt) + RECALL_MS < Date.now())
      throw badRequest('超过两分钟的消息不能撤回')
    const recalled = describe(c, messages.update(message, { recalled: true }))
    rooms.broadcast(message.userId, 'message_recalled', recalled)
    return c.json(recalled)
  })
  routes.post('/:id/shares', async (c) => {
    const { sessionId, messageIds } = await readBody<{ sessionId: string; messageIds: string[] }>(c)
    const shared = messagesByTime(world, c.var.userId).filter((each) =>
      messageIds ? messageIds.includes(each.id) : each.sessionId === sessionId,
    )
    if (!shared.length) throw badRequest('没有可以分享的消息')
    const textOf = (message: Message) => textWithBlocks(message).trim()
    const share = {
      title: withoutSecrets(textOf(shared[0]!)).slice(0, 30) || UNTITLED,
      messages: shared.map((message) => ({
        role: message.role,
        content:
          textOf(message).slice(0, MAX_LENGTH) || (message.type !== 'card' && PREVIEWS[message.type]) || '[卡片]',
        createdAt: message.createdAt,
        fileIds: mediaIdsOf(message),
      })),
    }
    const fields = { role: 'user', type: 'share', authorId: c.var.userId, share } as const
    return c.json(post(c, fields), 201)
  })

  routes.post('/:id/shares/webpage', async (c) => {
    const pageToken = asText((await readBody(c)).token)
    refuseFriends(c, webPagesOf(world), pageToken)
    const page = webPagesOf(world).find(c.var.userId, pageToken)
    if (!page || !isNotDeleted(page)) throw notFound('网页')
    const fields = {
      role: 'user',
      type: 'card',
      authorId: c.var.userId,
      content: page.title.slice(0, MAX_LENGTH),
      pageToken,
    } as const
    return c.json(post(c, fields), 201)
  })
  return routes
}
