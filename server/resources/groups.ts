/** Groups: members, invites, messages, and the live stream that every open room listens to. */
import { randomBytes, randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { accountsOf, type Account } from '../accounts.ts'
import { asText, badRequest, notFound, readBody, readNumber, Refusal } from '../answers.ts'
import { answerTo } from '../assistant/answers.ts'
import { openEventStream } from '../eventStream.ts'
import {
  groupMessagesOf,
  groupsOf,
  groupsWith,
  memberOf,
  personOf,
  SERVER,
  type Group,
  type GroupFields,
  type GroupMessage,
  type GroupMessageFields,
  type Member,
} from '../groups/groupRecords.ts'
import { GroupRooms } from '../groups/GroupRooms.ts'
import { describeMedia, findMedia, mediaOf, mediaUrl, privateIds, type Media } from '../media.ts'
import { messagesOf } from '../messages.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'
import { goalsOf } from './goals.ts'
import { isLiving } from './trash.ts'
import { webPagesOf } from './webPages.ts'

interface InviteFields {
  groupId: string
  inviterId: string
}

const RECALL_MS = 120_000
/** So many of a writer's messages are sent again at most, with who has read them. */
const RECEIPTS = 50
const FILE_FIELDS = { image: 'imageFileId', video: 'fileId', file: 'fileId', voice: 'audioFileId' } as const
const PREVIEWS: Partial<Record<string, string>> = {
  image: '[图片]',
  video: '[视频]',
  file: '[文件]',
  voice: '[语音]',
  share: '[AI 对话分享]',
  card: '[网页]',
}
const newInviteCode = () => randomBytes(4).toString('hex').toUpperCase()
/** A question that the assistant fails at, half-way. */
const FAIL = '#fail'

export function groupRoutes(world: World) {
  const groups = groupsOf(world)
  const messages = groupMessagesOf(world)
  const invites = world.records.table<InviteFields>('groupInvites')
  const accounts = accountsOf(world)
  const rooms = new GroupRooms()
  const routes = new Hono<SignedIn>()

  const find = (c: Context<SignedIn>): Group => {
    const group = groups.find(SERVER, c.req.param('id') ?? '')
    if (!group || !memberOf(group, c.var.userId)) throw notFound('群组')
    return group
  }
  const findAsOwner = (c: Context<SignedIn>) => {
    const group = find(c)
    if (memberOf(group, c.var.userId)?.role !== 'owner') throw new Refusal(403, '只有群主可以操作', 'NOT_OWNER')
    return group
  }
  const change = (group: Group, changes: Partial<GroupFields>) => {
    const changed = groups.update(group, changes)
    rooms.tell(group.id, 'group_updated')
    return changed
  }

  const person = (id: string) => personOf(world, id)
  const unreadCount = (group: Group, userId: string) => {
    const { readAt = '', joinedAt = '' } = memberOf(group, userId) ?? {}
    const isNew = ({ createdAt }: GroupMessage) => createdAt > readAt && createdAt > joinedAt
    return messages.all(group.id).filter((each) => isNew(each) && each.authorId !== userId).length
  }
  const previewOf = ({ recalled, authorId, type, content }: GroupMessage) =>
    recalled ? `${person(authorId).name}撤回了一条消息` : (type !== 'card' && content) || (PREVIEWS[type] ?? '')
  const describeGroup = (group: Group, userId: string) => {
    const last = messages.all(group.id).at(-1)
    const { members, userId: _, ...fields } = group
    return {
      ...fields,
      avatar: null,
      goalTitle: group.goalSnapshot?.title ?? null,
      ownerName: person(members.find(({ role }) => role === 'owner')?.userId ?? '').name,
      myRole: memberOf(group, userId)?.role,
      memberCount: members.length,
      unreadCount: unreadCount(group, userId),
      lastMessagePreview: last ? previewOf(last) : '',
      lastMessageAt: last?.createdAt ?? '',
    }
  }
  const describe = (c: Context, message: GroupMessage) => {
    const group = groups.find(SERVER, message.userId)
    const { userId: _, authorId, fileId: _fileId, pageToken, quotedMessageId, ...fields } = message
    if (message.recalled) {
      const { id, role, type, createdAt } = message
      return { id, role, type, createdAt, recalled: true, content: '', author: person(authorId) }
    }
    const quoted = quotedMessageId ? messages.find(message.userId, quotedMessageId) : undefined
    const members = (group?.members ?? []).filter((each) => each.userId !== authorId)
    return {
      ...fields,
      author: person(authorId),
      readCount: members.filter(({ readAt }) => readAt >= message.createdAt).length,
      memberCount: group?.members.length ?? 0,
      quoted: quoted ? describeQuoted(c, quoted) : null,
      ...fileOf(c, message),
      // The card says its title itself.
      ...(pageToken && { card: cardOfPage(c, pageToken), content: '' }),
    }
  }
  /** What the sender has put into the private space, or thrown away, can't be opened by others either. */
  const fileOf = (c: Context, { type, authorId, fileId = '' }: GroupMessage) => {
    const media = mediaOf(world).find(authorId, fileId)
    if (privateIds(world, authorId, [fileId]).length) return { privacyLocked: true }
    if (!media || !isLiving(media)) return {}
    return { [type === 'voice' ? 'audio' : type]: showMedia(c, media) }
  }
  /** What the sender's drive knows beside this, as where a photo was taken, is nobody else's business. */
  const showMedia = (c: Context, media: Media) => {
    const { id, url, thumbnailUrl, filename, size, mimeType, ...more } = describeMedia(world, c, media)
    const { width, height, duration, aiDescription, livePhotoVideo } = more
    return { id, url, thumbnailUrl, filename, size, mimeType, width, height, duration, aiDescription, livePhotoVideo }
  }
  const cardOfPage = (c: Context, token: string) => {
    const { title = '网页', description = '', createdAt, screenshotId } = webPagesOf(world).findAnyones(token) ?? {}
    const screenshotUrl = screenshotId ? mediaUrl(world, c, screenshotId) : ''
    return { type: 'webpage', id: token, token, title, description, createdAt, screenshotUrl }
  }
  const describeQuoted = (c: Context, quoted: GroupMessage) => {
    const { id, role, type, recalled, content, authorId } = quoted
    const { name: authorName } = person(authorId)
    if (recalled) return { id, role, type: 'text', content: '消息已撤回', authorName }
    const media = mediaOf(world).find(authorId, quoted.fileId ?? '')
    const isSeen = media && (type === 'image' || type === 'video') && isLiving(media)
    const { url, thumbnailUrl } = isSeen ? describeMedia(world, c, media) : {}
    return { id, role, type, content: content || PREVIEWS[type], authorName, mediaUrl: url, thumbnailUrl }
  }
  const keep = (c: Context, group: Group, fields: GroupMessageFields) => {
    const last = messages.all(group.id).at(-1)
    const createdAt = new Date(Math.max(Date.now(), last ? Date.parse(last.createdAt) + 1 : 0)).toISOString()
    return describe(c, messages.insert(group.id, { ...fields, createdAt }))
  }
  const post = (c: Context, group: Group, fields: GroupMessageFields) => {
    const message = keep(c, group, fields)
    rooms.tell(group.id, 'message_created', message)
    return message
  }
  const readGoal = (userId: string, goalId: unknown): Pick<GroupFields, 'goalId' | 'goalSnapshot' | 'type'> => {
    if (!goalId) return { goalId: null, goalSnapshot: null, type: 'free' }
    const { id, title, keyResults, targetDate } = findOwn(goalsOf(world), userId, asText(goalId), '目标')
    const snapshot = { title, targetDate, keyResults: keyResults.map(({ completed }) => ({ completed })) }
    return { goalId: id, goalSnapshot: snapshot, type: 'goal' }
  }
  const join = (group: Group, userId: string) => {
    const joined = !memberOf(group, userId)
    const member: Member = { userId, role: 'member', readAt: '', joinedAt: new Date().toISOString() }
    if (joined) change(group, { members: [...group.members, member] })
    invites
      .all(userId)
      .filter((invite) => invite.groupId === group.id)
      .forEach((invite) => invites.remove(invite))
    return { joined, groupId: group.id }
  }

  routes.get('/', (c) => {
    const list = groupsWith(world, c.var.userId).map((group) => describeGroup(group, c.var.userId))
    const latest = (group: (typeof list)[number]) => group.lastMessageAt || group.createdAt
    return c.json({ groups: list.sort((a, b) => latest(b).localeCompare(latest(a))) })
  })
  routes.post('/', async (c) => {
    const body = await readBody<GroupFields>(c)
    const name = asText(body.name).trim()
    if (!name) throw badRequest('群名称不能为空')
    const group = groups.insert(SERVER, {
      ...readGoal(c.var.userId, body.type === 'goal' && body.goalId),
      name,
      description: asText(body.description),
      inviteCode: newInviteCode(),
      inviteEnabled: true,
      members: [{ userId: c.var.userId, role: 'owner', readAt: new Date().toISOString() }],
    })
    return c.json(describeGroup(group, c.var.userId), 201)
  })
  routes.get('/badge', (c) => {
    const unread = groupsWith(world, c.var.userId).reduce((sum, group) => sum + unreadCount(group, c.var.userId), 0)
    const pendingInviteCount = invites.all(c.var.userId).length
    return c.json({ unreadCount: unread, pendingInviteCount, total: unread + pendingInviteCount })
  })
  routes.post('/join', async (c) => {
    const group = findByCode(asText((await readBody(c)).code))
    if (!group.inviteEnabled && !memberOf(group, c.var.userId))
      throw new Refusal(403, '群主已关闭邀请', 'INVITE_DISABLED')
    return c.json(join(group, c.var.userId))
  })
  const findByCode = (code: string) => {
    const group = groups.all(SERVER).find((each) => each.inviteCode === code.trim().toUpperCase())
    if (!group) throw notFound('邀请码')
    return group
  }

  routes.get('/invites/pending', (c) => {
    const pending = invites.all(c.var.userId).flatMap((invite) => {
      const group = groups.find(SERVER, invite.groupId)
      if (!group) return []
      const { name, avatar, memberCount, goalTitle } = describeGroup(group, c.var.userId)
      const inviterName = person(invite.inviterId).name
      return [{ id: invite.id, groupName: name, groupAvatar: avatar, inviterName, memberCount, goalTitle }]
    })
    return c.json({ invites: pending })
  })
  routes.get('/invites/:code', (c) => {
    const group = findByCode(c.req.param('code'))
    const { id, name, avatar, ownerName, description, memberCount, goalTitle, inviteEnabled } = describeGroup(
      group,
      c.var.userId,
    )
    const alreadyMember = !!memberOf(group, c.var.userId)
    return c.json({
      id,
      name,
      avatar,
      ownerName,
      description,
      memberCount,
      goalTitle,
      inviteEnabled,
      alreadyMember,
    })
  })
  routes.post('/invites/:inviteId/accept', (c) => {
    const invite = findOwn(invites, c.var.userId, c.req.param('inviteId'), '邀请')
    return c.json(join(findOwn(groups, SERVER, invite.groupId, '群组'), c.var.userId))
  })
  routes.post('/invites/:inviteId/decline', (c) => {
    invites.remove(findOwn(invites, c.var.userId, c.req.param('inviteId'), '邀请'))
    return c.json({ message: 'ok' })
  })

  routes.get('/:id', (c) => {
    const group = find(c)
    const members = group.members.map(({ userId, role }) => ({ ...person(userId), id: undefined, userId, role }))
    return c.json({ group: describeGroup(group, c.var.userId), members })
  })
  routes.patch('/:id', async (c) => {
    const group = findAsOwner(c)
    const body = await readBody<GroupFields>(c)
    // The goal itself may be gone for good; what the members see of it stays until the owner chooses another.
    const isGoalGone =
      !!group.goalId && body.goalId === group.goalId && !goalsOf(world).find(c.var.userId, group.goalId)
    const changes = {
      ...(typeof body.name === 'string' && body.name.trim() && { name: body.name.trim() }),
      ...(typeof body.description === 'string' && { description: body.description }),
      ...(typeof body.inviteEnabled === 'boolean' && { inviteEnabled: body.inviteEnabled }),
      ...(body.goalId !== undefined && !isGoalGone && readGoal(c.var.userId, body.goalId)),
    }
    return c.json(describeGroup(change(group, changes), c.var.userId))
  })
  routes.delete('/:id', (c) => {
    const group = findAsOwner(c)
    messages.all(group.id).forEach((message) => messages.remove(message))
    // An invitation that can't be answered any more would be counted for ever.
    invites
      .everyone()
      .filter((invite) => invite.groupId === group.id)
      .forEach((invite) => invites.remove(invite))
    groups.remove(group)
    rooms.tell(group.id, 'group_updated')
    rooms.close(group.id)
    return c.json({ message: 'ok' })
  })
  routes.get('/:id/members', (c) =>
    c.json(find(c).members.map(({ userId, role }) => ({ ...person(userId), id: undefined, userId, role }))),
  )
  routes.delete('/:id/members/:userId', (c) => {
    const userId = c.req.param('userId')
    const group = userId === c.var.userId ? find(c) : findAsOwner(c)
    if (memberOf(group, userId)?.role === 'owner') throw badRequest('群主不能退出，可以解散群组')
    change(group, { members: group.members.filter((member) => member.userId !== userId) })
    rooms.close(group.id, userId)
    return c.json({ message: 'ok' })
  })
  routes.post('/:id/invites', async (c) => {
    const group = find(c)
    const identifier = asText((await readBody(c)).identifier).trim()
    const invitee: Account | undefined = accounts.byPhone(identifier) ?? accounts.byUsername(identifier)
    if (!invitee) throw notFound('用户')
    if (memberOf(group, invitee.id)) throw badRequest('对方已在群里')
    const isInvited = invites.all(invitee.id).some((invite) => invite.groupId === group.id)
    if (!isInvited) invites.insert(invitee.id, { groupId: group.id, inviterId: c.var.userId })
    return c.json({ inviteeName: invitee.username }, 201)
  })
  routes.post('/:id/invite-code/reset', (c) => {
    const { inviteCode } = change(findAsOwner(c), { inviteCode: newInviteCode() })
    return c.json({ inviteCode })
  })
  routes.post('/:id/read', (c) => {
    const group = find(c)
    const { userId } = c.var
    const all = messages.all(group.id)
    const before = memberOf(group, userId)?.readAt ?? ''
    const readAt = all.at(-1)?.createdAt ?? before
    if (readAt > before) {
      const mark = (member: Member) => (member.userId === userId ? { ...member, readAt } : member)
      groups.update(group, { members: group.members.map(mark) })
      // Whoever wrote them sees that they were read.
      all
        .filter(({ role, createdAt, authorId }) => role === 'user' && createdAt > before && authorId !== userId)
        .slice(-RECEIPTS)
        .forEach((message) => rooms.tell(group.id, 'message_created', describe(c, message), message.authorId))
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
    // To the newest one: the room has no way to load later messages.
    return page(c, all, all.length, all.length - target + 15)
  })
  routes.post('/:id/messages', async (c) => {
    const group = find(c)
    const body = await readBody(c)
    const type = asText(body.type)
    const content = asText(body.content)
    const common = { role: 'user', type, content, authorId: c.var.userId } as const
    const quotedMessageId = asText(body.quotedMessageId) || undefined
    if (type === 'text') {
      if (!content.trim()) throw badRequest('内容不能为空')
      return c.json(post(c, group, { ...common, quotedMessageId }), 201)
    }
    if (!(type in FILE_FIELDS)) throw badRequest('不支持的消息类型')
    const fileId = asText(body[FILE_FIELDS[type as keyof typeof FILE_FIELDS]])
    findMedia(world, c.var.userId, [fileId])
    const voice = type === 'voice' && { duration: Number(body.duration) || 0, voiceText: asText(body.voiceText) }
    return c.json(post(c, group, { ...common, ...voice, fileId, quotedMessageId }), 201)
  })
  const findMessage = (c: Context<SignedIn>) => findOwn(messages, find(c).id, c.req.param('messageId') ?? '', '消息')
  const refuseOthers = ({ authorId }: GroupMessage, c: Context<SignedIn>) => {
    if (authorId !== c.var.userId) throw new Refusal(403, '只能操作自己的消息', 'NOT_AUTHOR')
  }
  routes.delete('/:id/messages/:messageId', (c) => {
    const message = findMessage(c)
    if (memberOf(find(c), c.var.userId)?.role !== 'owner') refuseOthers(message, c)
    messages.remove(message)
    rooms.tell(message.userId, 'message_deleted', { messageId: message.id })
    return c.json({ message: 'ok' })
  })
  routes.post('/:id/messages/:messageId/recall', (c) => {
    const message = findMessage(c)
    refuseOthers(message, c)
    if (Date.parse(message.createdAt) + RECALL_MS < Date.now()) throw badRequest('超过两分钟的消息不能撤回')
    const recalled = describe(c, messages.update(message, { recalled: true }))
    rooms.tell(message.userId, 'message_recalled', recalled)
    return c.json(recalled)
  })
  routes.post('/:id/shares', async (c) => {
    const group = find(c)
    const { sessionId, messageIds } = await readBody<{ sessionId: string; messageIds: string[] }>(c)
    const shared = messagesOf(world)
      .all(c.var.userId)
      .filter((each) => (messageIds ? messageIds.includes(each.id) : each.sessionId === sessionId))
    if (!shared.length) throw badRequest('没有可以分享的消息')
    const share = {
      title: shared[0]!.content.slice(0, 30) || '一段对话',
      ownerName: person(c.var.userId).name,
      messages: shared.map(({ role, content, createdAt }) => ({ role, content: content || '[卡片]', createdAt })),
    }
    const fields = { role: 'user', type: 'share', authorId: c.var.userId, content: share.title, share } as const
    return c.json(post(c, group, fields), 201)
  })

  routes.post('/:id/shares/webpage', async (c) => {
    const group = find(c)
    const pageToken = asText((await readBody(c)).token)
    const page = webPagesOf(world).find(c.var.userId, pageToken)
    if (!page || !isLiving(page)) throw notFound('网页')
    const fields = { role: 'user', type: 'card', authorId: c.var.userId, content: page.title, pageToken } as const
    return c.json(post(c, group, fields), 201)
  })

  routes.get('/:id/stream', (c) => rooms.join(find(c).id, c.var.userId))
  routes.get('/:id/ai/stream', (c) => {
    const { id } = find(c)
    const { userId } = c.var
    const question = c.req.query('content') ?? ''
    if (!question.trim()) throw badRequest('内容不能为空')
    let isStopped = false
    const { send, close, response } = openEventStream(() => (isStopped = true))
    const pause = () =>
      new Promise((resolve) => (world.pace ? setTimeout(resolve, 45 * world.pace) : setImmediate(resolve)))
    const answer = async () => {
      rooms.startReply(id, userId, person(userId).name)
      await pause()
      const { text } = answerTo(question, messages.all(id).length)
      for (const [at, delta] of (text.match(/.{1,3}/gsu) ?? []).entries()) {
        await pause()
        if (isStopped) return rooms.endReply(id, 'ai_stopped', { requestedBy: userId })
        if (question.includes(FAIL) && at === 3) throw new Error('被要求失败')
        rooms.addToReply(id, delta)
      }
      const group = groups.find(SERVER, id)
      if (!group) return
      const fields = { role: 'assistant', type: 'text', content: text, authorId: 'assistant' } as const
      rooms.endReply(id, 'ai_completed', keep(c, group, fields))
      send({ type: 'ai_done', data: { id: randomUUID() } })
    }
    const takeTurn = async () => {
      const endTurn = await rooms.takeTurn(id)
      try {
        if (!isStopped) await answer()
      } catch (error) {
        if (!question.includes(FAIL)) console.error('群聊回复中断', error)
        const data = { message: '小汐暂时无法回复' }
        rooms.endReply(id, 'ai_failed', data)
        send({ type: 'error', data })
      } finally {
        endTurn()
        close()
      }
    }
    void takeTurn()
    return response
  })
  return routes
}
