import { withoutSecrets } from '../../src/markdown/secrets/withoutSecrets.ts'
import { asText } from '../http/readRequest.ts'
import { goalsOf, type Goal } from '../resources/goals.ts'
import { isNotDeleted } from '../resources/trash.ts'
import type { World } from '../World.ts'
import { groupMessageText } from './groupMessageText.ts'
import { groupMessagesOf, memberOf, publicProfileOf, type Group, type GroupMessage } from './groupRecords.ts'

/** The preview of a message without text. */
export const PREVIEWS: Partial<Record<string, string>> = {
  image: '[图片]',
  video: '[视频]',
  file: '[文件]',
  voice: '[语音]',
  share: '[AI 对话分享]',
  card: '[网页]',
}

/**
 * How many characters of the last message are read for its preview. No list shows more. Without the limit, a long text
 * would be searched for secrets each time the list is loaded.
 */
const PREVIEWED = 1000

export function countUnread(world: World, group: Group, userId: string): number {
  const { readAt = '', joinedAt = '' } = memberOf(group, userId) ?? {}
  const isNew = ({ createdAt, recalled, type }: GroupMessage) =>
    !recalled && type !== 'system' && createdAt > readAt && createdAt > joinedAt
  return groupMessagesOf(world)
    .all(group.id)
    .filter((each) => isNew(each) && each.authorId !== userId).length
}

/** The line that says who has joined. It isn't stored, because members can change their names. */
export const joinedText = (world: World, { authorId }: GroupMessage): string =>
  `${publicProfileOf(world, authorId).name}加入了群组`

function previewOf(world: World, message: GroupMessage): string {
  const { recalled, authorId, type } = message
  if (recalled) return `${publicProfileOf(world, authorId).name}撤回了一条消息`
  if (type === 'system') return joinedText(world, message)
  const words = groupMessageText(world, message).slice(0, PREVIEWED)
  return (type !== 'card' && withoutSecrets(words)) || (PREVIEWS[type] ?? '')
}

/** What the members of a group see of its goal. */
export const summarizeGoal = ({ title, keyResults, targetDate }: Goal) => ({
  title: asText(title).slice(0, 500),
  targetDate: asText(targetDate).slice(0, 30) || null,
  keyResults: keyResults.map(({ completed }) => ({ completed: completed === true })),
})

/** The group as one of its members sees it in a list. */
export function describeGroup(world: World, group: Group, userId: string) {
  const last = groupMessagesOf(world).all(group.id).at(-1)
  const ownerId = group.members.find(({ role }) => role === 'owner')?.userId ?? ''
  const shared = group.goalSnapshot
  const goal = goalsOf(world).find(ownerId, group.goalId ?? '')
  // The members see the present progress of the goal, but the title that the owner has shared with them. The owner may
  // have given the goal a more private title since.
  const goalSnapshot = shared && {
    ...(goal ? summarizeGoal(goal) : shared),
    title: shared.title,
    deleted: !goal || !isNotDeleted(goal),
  }
  const { members, userId: _, clientId: _clientId, ...fields } = group
  return {
    ...fields,
    avatar: null,
    goalSnapshot,
    goalTitle: goalSnapshot?.title ?? null,
    ownerName: publicProfileOf(world, ownerId).name,
    myRole: memberOf(group, userId)?.role,
    memberCount: members.length,
    unreadCount: countUnread(world, group, userId),
    lastMessagePreview: last ? previewOf(world, last) : '',
    lastMessageAt: last?.createdAt ?? '',
  }
}

export const describeMembers = (world: World, { members }: Group) =>
  members.map(({ userId, role }) => ({ ...publicProfileOf(world, userId), id: undefined, userId, role }))
