/** The groups with their messages, as their members may see them. */
import { accountsOf } from '../accounts/accounts.ts'
import { notFound } from '../http/errors.ts'
import { isNotDeleted, type Deletable } from '../resources/trash.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

export interface Member {
  userId: string
  role: 'owner' | 'member'
  /** Messages up to this time count as read. Empty if the member hasn't read any. */
  readAt: string
  /** When the member joined. Earlier messages don't count as unread. */
  joinedAt?: string
}

export interface GroupFields {
  /**
   * Begins with the id of the user who created the group. All groups are in one table, so two users might otherwise
   * have the same `clientId` there.
   */
  clientId?: string
  name: string
  description: string
  type: 'goal' | 'free'
  goalId: string | null
  goalSnapshot: { title: string; keyResults: { completed: boolean }[]; targetDate?: string | null } | null
  inviteCode: string
  inviteEnabled: boolean
  members: Member[]
}
export type Group = GroupFields & Stored

/**
 * A copy of a conversation from the time when it was shared. Each time the copy is shown, the server checks whether its
 * files are hidden or deleted by now.
 */
export interface SharedConversation {
  title: string
  messages: { role: string; content: string; createdAt: string; fileIds?: string[] }[]
}

export interface GroupMessageFields {
  role: 'user' | 'assistant' | 'system'
  /** "system" for the line that says who has joined. */
  type: string
  content?: string
  authorId: string
  quotedMessageId?: string
  /** The sender's uploaded file, whatever its kind. */
  fileId?: string
  /** The sender's generated page. */
  pageToken?: string
  duration?: number
  voiceText?: string
  share?: SharedConversation
  recalled?: boolean
}
export type GroupMessage = GroupMessageFields & Stored

/**
 * Every record in the database has one owner. A group has several members, so all groups have this owner instead of a
 * user. The owner of a message is its group.
 */
export const GROUP_OWNER_ID = 'server'

export const groupsOf = (world: World) => world.records.table<GroupFields>('groups')
export const groupMessagesOf = (world: World) => world.records.table<GroupMessageFields>('groupMessages')

export const memberOf = (group: Group, userId: string) => group.members.find((member) => member.userId === userId)

export const groupsWith = (world: World, userId: string): Group[] =>
  groupsOf(world)
    .all(GROUP_OWNER_ID)
    .filter((group) => memberOf(group, userId))

/** Throws "not found" for users who aren't members of the group. */
export function findGroup(world: World, userId: string, id: string): Group {
  const group = groupsOf(world).find(GROUP_OWNER_ID, id)
  if (!group || !memberOf(group, userId)) throw notFound('群组')
  return group
}

export function publicProfileOf(world: World, id: string) {
  if (id === 'assistant') return { id, name: '小汐', avatar: '' }
  const account = accountsOf(world).find(id)
  return { id, name: account?.username ?? '已注销的用户', avatar: account?.avatar ?? '' }
}

/** All messages in the user's groups, except those that were recalled. */
export const groupMessagesFor = (world: World, userId: string) =>
  groupsWith(world, userId).flatMap((group) =>
    groupMessagesOf(world)
      .all(group.id)
      .filter(({ recalled }) => !recalled)
      .map((message) => ({ group, message })),
  )

/** Finds another user's file or page if a message in one of this user's groups shows it. */
export function findShared<T extends Deletable & { privacy?: boolean; livePhotoVideoId?: string }>(
  world: World,
  table: { findOfAnyUser: (id: string) => (T & Stored) | undefined },
  userId: string,
  id: string,
): (T & Stored) | undefined {
  const shows = ({ authorId, fileId = '', pageToken }: GroupMessage, owner: string) =>
    authorId === owner && (fileId === id || pageToken === id || table.findOfAnyUser(fileId)?.livePhotoVideoId === id)
  const found = table.findOfAnyUser(id)
  if (!found || found.userId === userId || !isNotDeleted(found) || found.privacy) return undefined
  return groupMessagesFor(world, userId).some(({ message }) => shows(message, found.userId)) ? found : undefined
}
