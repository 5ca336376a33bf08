/** Groups: their members, invitations, and the live stream that every open room listens to. */
import { randomBytes } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { accountsOf, type Account } from '../accounts/accounts.ts'
import { ApiError, badRequest, notFound } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { findOwn, insertOnce } from '../resources/collection.ts'
import { goalsOf } from '../resources/goals.ts'
import { isSignedIn, type SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { answerGroup } from './answerGroup.ts'
import { countUnread, describeGroup, describeMembers, summarizeGoal } from './describeGroup.ts'
import { describeGroupMessage } from './describeGroupMessage.ts'
import {
  findGroup,
  GROUP_OWNER_ID,
  groupMessagesOf,
  groupsOf,
  groupsWith,
  memberOf,
  publicProfileOf,
  type Group,
  type GroupFields,
  type Member,
} from './groupRecords.ts'
import { GroupRooms } from './GroupRooms.ts'
import { groupMessageRoutes, keepMessage } from './messageRoutes.ts'

interface InviteFields {
  groupId: string
  inviterId: string
}

/**
 * Names and descriptions have the same limits as the input fields of the app. A huge text from another program would
 * slow down the group list of every member.
 */
const readName = (value: unknown): string => asText(value).trim().slice(0, 30)
const readDescription = (value: unknown): string => asText(value).slice(0, 500)

const newInviteCode = () => randomBytes(4).toString('hex').toUpperCase()

const invitesOf = (world: World) => world.records.table<InviteFields>('groupInvites')

function changeGroup(world: World, rooms: GroupRooms, group: Group, changes: Partial<GroupFields>): Group {
  const changed = groupsOf(world).update(group, changes)
  rooms.broadcast(group.id, 'group_updated')
  return changed
}

export function groupRoutes(world: World) {
  const groups = groupsOf(world)
  const messages = groupMessagesOf(world)
  const invites = invitesOf(world)
  const accounts = accountsOf(world)
  const rooms = new GroupRooms()
  const routes = new Hono<SignedIn>()

  const find = (c: Context<SignedIn>) => findGroup(world, c.var.userId, c.req.param('id') ?? '')
  const findAsOwner = (c: Context<SignedIn>) => {
    const group = find(c)
    if (memberOf(group, c.var.userId)?.role !== 'owner') throw new ApiError(403, '只有群主可以操作', 'NOT_OWNER')
    return group
  }
  const change = (group: Group, changes: Partial<GroupFields>) => changeGroup(world, rooms, group, changes)

  routes.get('/', (c) => {
    const list = groupsWith(world, c.var.userId).map((group) => describeGroup(world, group, c.var.userId))
    const latest = (group: (typeof list)[number]) => group.lastMessageAt || group.createdAt
    return c.json({ groups: list.sort((a, b) => latest(b).localeCompare(latest(a))) })
  })
  routes.post('/', async (c) => {
    const body = await readBody<GroupFields>(c)
    const name = readName(body.name)
    if (!name) throw badRequest('群名称不能为空')
    const fields = {
      clientId: body.clientId && `${c.var.userId} ${body.clientId}`,
      ...readGoal(world, c.var.userId, body.type === 'goal' && body.goalId),
      name,
      description: readDescription(body.description),
      inviteCode: newInviteCode(),
      inviteEnabled: true,
      members: [{ userId: c.var.userId, role: 'owner' as const, readAt: new Date().toISOString() }],
    }
    const group = insertOnce(groups, GROUP_OWNER_ID, fields).record
    return c.json(describeGroup(world, group, c.var.userId), 201)
  })
  routes.get('/badge', (c) => {
    const unread = groupsWith(world, c.var.userId).reduce(
      (sum, group) => sum + countUnread(world, group, c.var.userId),
      0,
    )
    const pendingInviteCount = invites.all(c.var.userId).length
    return c.json({ unreadCount: unread, pendingInviteCount, total: unread + pendingInviteCount })
  })
  routes.route('/', invitationRoutes(world, rooms))

  routes.get('/:id', (c) => {
    const group = find(c)
    return c.json({ group: describeGroup(world, group, c.var.userId), members: describeMembers(world, group) })
  })
  routes.patch('/:id', async (c) => {
    const group = findAsOwner(c)
    const body = await readBody<GroupFields & { refreshGoalSnapshot?: boolean }>(c)
    const goalId = body.goalId === undefined && body.refreshGoalSnapshot ? group.goalId : body.goalId
    // The group's goal may have been deleted permanently. `readGoal` would then refuse the request, and the owner
    // couldn't even rename the group. So the group keeps its copy of the goal.
    const isGoalGone = !!group.goalId && goalId === group.goalId && !goalsOf(world).find(c.var.userId, group.goalId)
    const changes = {
      ...(readName(body.name) && { name: readName(body.name) }),
      ...(typeof body.description === 'string' && { description: readDescription(body.description) }),
      ...(typeof body.inviteEnabled === 'boolean' && { inviteEnabled: body.inviteEnabled }),
      ...(goalId !== undefined && !isGoalGone && readGoal(world, c.var.userId, goalId)),
    }
    return c.json(describeGroup(world, change(group, changes), c.var.userId))
  })
  routes.delete('/:id', (c) => {
    const group = findAsOwner(c)
    messages.removeMany(messages.all(group.id))
    // Deletes the group's invitations too. Otherwise the invited users would still see a badge for them, but couldn't
    // answer them.
    invites
      .ofAllUsers()
      .filter((invite) => invite.groupId === group.id)
      .forEach((invite) => invites.remove(invite))
    groups.remove(group)
    rooms.broadcast(group.id, 'group_updated')
    rooms.close(group.id)
    return c.json({ message: 'ok' })
  })
  routes.get('/:id/members', (c) => c.json(describeMembers(world, find(c))))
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
  routes.get('/:id/stream', (c) => rooms.join(find(c).id, c, () => isSignedIn(world, c.var)))
  routes.get('/:id/ai/stream', (c) => {
    const { id: groupId } = find(c)
    const { content: text = '', quotedMessageId = '' } = c.req.query()
    if (!text.trim()) throw badRequest('内容不能为空')
    return answerGroup(world, rooms, c, { groupId, userId: c.var.userId, text, quotedMessageId })
  })
  routes.route('/', groupMessageRoutes(world, rooms))
  return routes
}

function readGoal(
  world: World,
  userId: string,
  goalId: unknown,
): Pick<GroupFields, 'goalId' | 'goalSnapshot' | 'type'> {
  if (!goalId) return { goalId: null, goalSnapshot: null, type: 'free' }
  const goal = findOwn(goalsOf(world), userId, asText(goalId), '目标')
  return { goalId: goal.id, goalSnapshot: summarizeGoal(goal), type: 'goal' }
}

/** Invitations by the group's code, and those that were sent to one user. */
function invitationRoutes(world: World, rooms: GroupRooms) {
  const groups = groupsOf(world)
  const invites = invitesOf(world)
  const routes = new Hono<SignedIn>()
  const findByCode = (code: string) => {
    const group = groups.all(GROUP_OWNER_ID).find((each) => each.inviteCode === code.trim().toUpperCase())
    if (!group) throw notFound('邀请码')
    return group
  }
  const join = (c: Context<SignedIn>, group: Group) => {
    const { userId } = c.var
    const joined = !memberOf(group, userId)
    const member: Member = { userId, role: 'member', readAt: '', joinedAt: new Date().toISOString() }
    if (joined) {
      changeGroup(world, rooms, group, { members: [...group.members, member] })
      const line = keepMessage(world, group, { role: 'system', type: 'system', authorId: userId })
      rooms.broadcast(group.id, 'message_created', describeGroupMessage(world, c, line))
    }
    invites
      .all(userId)
      .filter((invite) => invite.groupId === group.id)
      .forEach((invite) => invites.remove(invite))
    return { joined, groupId: group.id }
  }

  routes.post('/join', async (c) => {
    const group = findByCode(asText((await readBody(c)).code))
    if (!group.inviteEnabled && !memberOf(group, c.var.userId))
      throw new ApiError(403, '群主已关闭邀请', 'INVITE_DISABLED')
    return c.json(join(c, group))
  })
  routes.get('/invites/pending', (c) => {
    const pending = invites.all(c.var.userId).flatMap((invite) => {
      const group = groups.find(GROUP_OWNER_ID, invite.groupId)
      if (!group) return []
      const { name, avatar, memberCount, goalTitle } = describeGroup(world, group, c.var.userId)
      const inviterName = publicProfileOf(world, invite.inviterId).name
      return [{ id: invite.id, groupName: name, groupAvatar: avatar, inviterName, memberCount, goalTitle }]
    })
    return c.json({ invites: pending })
  })
  routes.get('/invites/:code', (c) => {
    const group = findByCode(c.req.param('code'))
    const { id, name, avatar, ownerName, description, memberCount, goalTitle, inviteEnabled } = describeGroup(
      world,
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
    return c.json(join(c, findOwn(groups, GROUP_OWNER_ID, invite.groupId, '群组')))
  })
  routes.post('/invites/:inviteId/decline', (c) => {
    invites.remove(findOwn(invites, c.var.userId, c.req.param('inviteId'), '邀请'))
    return c.json({ message: 'ok' })
  })
  return routes
}
