/** What the messages of a group say, for whoever reads them without their files: lists, quotes, search, the assistant. */
import { mediaOf } from '../media.ts'
import { isLiving } from '../resources/trash.ts'
import { webPagesOf } from '../resources/webPages.ts'
import type { World } from '../World.ts'
import { groupMessagesOf, groupsWith, heardBy, personOf, type GroupMessage } from './groupRecords.ts'

/** The words of a recording, the name of a file and the title of a page go with what they belong to. */
export function wordsOf(world: World, { authorId, fileId, pageToken, content = '' }: GroupMessage): string {
  const shown = fileId ? mediaOf(world).find(authorId, fileId) : webPagesOf(world).find(authorId, pageToken ?? '')
  const isGone = (fileId || pageToken) && !(shown && isLiving(shown))
  return isGone ? '' : content
}

export const searchGroups = (world: World, userId: string, isAbout: (text: string) => boolean) =>
  heardBy(world, userId)
    .map(({ group, message }) => ({ group, message, title: wordsOf(world, message) }))
    .filter(({ title }) => title && isAbout(title))
    .map(({ group, message: { id, createdAt }, title }) => ({
      id,
      type: 'group',
      title,
      date: createdAt,
      extra: { groupId: group.id, messageId: id, groupName: group.name },
    }))

const REMEMBERED = 5

/** What the assistant knows of a group that one of its members brings along into a chat of their own. */
export function recallGroup(world: World, userId: string, groupId: unknown): string | undefined {
  const group = groupsWith(world, userId).find(({ id }) => id === groupId)
  if (!group) return undefined
  const lines = groupMessagesOf(world)
    .all(group.id)
    .filter((message) => !message.recalled && wordsOf(world, message))
    .slice(-REMEMBERED)
    .map((message) => `- ${personOf(world, message.authorId).name}：${wordsOf(world, message).slice(0, 60)}`)
  if (!lines.length) return `「${group.name}」里还没有人说话。`
  return `我看了「${group.name}」最近的聊天：\n\n${lines.join('\n')}\n\n`
}
