/** The text of group messages for places that don't show the files: lists, quotes, the search and the assistant. */
import { withoutSecrets } from '../../src/markdown/secrets/withoutSecrets.ts'
import { classifyIntent } from '../intents/classifier/classifyIntent.ts'
import { mediaOf } from '../media.ts'
import { isHiddenFromOthers, isPrivate } from '../messages.ts'
import type { WritingTask } from '../model/writingTask.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { webPagesOf } from '../resources/webPages.ts'
import { dayText, todayPrompt, userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import {
  GROUP_OWNER_ID,
  groupMessagesFor,
  groupMessagesOf,
  groupsOf,
  groupsWith,
  publicProfileOf,
  type GroupMessage,
  type SharedConversation,
} from './groupRecords.ts'

/** The title of a shared conversation that doesn't begin with text. */
export const UNTITLED = '一段对话'

/**
 * The text of a message, or the current name of its file or page. Empty if the recording, file or page is private or
 * deleted.
 */
export function groupMessageText(world: World, message: GroupMessage): string {
  const { authorId, fileId, pageToken, type, content = '' } = message
  if (message.share) return describeShare(world, authorId, message.share).title
  const file = mediaOf(world).find(authorId, fileId ?? '')
  const page = webPagesOf(world).find(authorId, pageToken ?? '')
  const shown = file ?? page
  if ((fileId || pageToken) && !(shown && isNotDeleted(shown))) return ''
  if (page) return page.title
  return file && (type === 'file' || type === 'video') ? file.filename : content
}

/** A shared conversation. Messages whose files the owner has hidden or deleted since are replaced by a note. */
export function describeShare(world: World, userId: string, share: SharedConversation) {
  const standIns = share.messages.map(({ fileIds: imageFileIds }) => {
    const source = { userId, imageFileIds }
    if (!isHiddenFromOthers(world, source)) return undefined
    return isPrivate(world, source) ? '隐私内容' : '文件已删除'
  })
  return {
    ownerName: publicProfileOf(world, userId).name,
    title: standIns[0] ? UNTITLED : withoutSecrets(share.title),
    messages: share.messages.map(({ role, content, createdAt }, at) => ({
      role,
      content: standIns[at] ?? content,
      createdAt,
    })),
  }
}

/** All messages that the search can find in the user's groups. */
export const searchGroups = (world: World, userId: string) =>
  groupMessagesFor(world, userId)
    .map(({ group, message }) => ({ group, message, text: groupMessageText(world, message) }))
    .filter(({ text }) => text)
    .map(({ group, message: { id, createdAt }, text }) => ({
      id,
      text,
      date: createdAt,
      extra: () => ({ groupId: group.id, messageId: id, groupName: group.name }),
    }))

/** The latest messages with text, each with its author. */
function latestMessages(world: World, userId: string, groupId: string, most: number, longest: number): string[] {
  const clock = userClock(world, userId)
  // Messages from other days get a date, because a word like 明天 meant another day then.
  const dayOf = (moment: string) => (clock.day(moment) === clock.day() ? '' : `${dayText(clock.day(moment))} `)
  return groupMessagesOf(world)
    .all(groupId)
    .filter((message) => !message.recalled && groupMessageText(world, message))
    .slice(-most)
    .map((message) => {
      const { name } = publicProfileOf(world, message.authorId)
      return `- ${dayOf(message.createdAt)}${name}：${groupMessageText(world, message).slice(0, longest)}`
    })
}

export interface Question {
  groupId: string
  userId: string
  text: string
  quotedMessageId: string
}

/** The prompt for an answer in a group. It contains the group's latest messages, and nothing else about its members. */
export function groupAnswerTask(world: World, { groupId, userId, text, quotedMessageId }: Question): WritingTask {
  const latest = latestMessages(world, userId, groupId, 30, 300).join('\n')
  const name = groupsOf(world).find(GROUP_OWNER_ID, groupId)?.name
  const quoted = groupMessagesOf(world).find(groupId, quotedMessageId)
  const about = quoted && !quoted.recalled && withoutSecrets(groupMessageText(world, quoted).slice(0, 300))
  return {
    instructions: `你是小汐，「岚汐记」里的生活管家，在群聊「${name}」里，回答所有人都看得到。${todayPrompt(world, userId)}
没有要长的，就用一两句话回答，只说回答本身。你只知道群里说过的，看不到谁的日记和待办。`,
    requests: `${publicProfileOf(world, userId).name}${about ? `引用「${about}」` : ''}问你：${text}`,
    material: `群里最近的消息：\n${withoutSecrets(latest)}`,
  }
}

const REMEMBERED = 5
const ASKS = /[?？吗呢么]$|怎么|什么|啥|谁|哪|几|多少|有没有/
/** If an intent is more likely than this, the question is about the user's own records, not about the group. */
const OWN = 0.95

/** Answers with the latest messages of a group, when the user has come from that group and asks about it. */
export function answerAboutGroup(world: World, userId: string, groupId: unknown, asked: string): string | undefined {
  if (!ASKS.test(asked) || classifyIntent(asked)[0]!.probability > OWN) return undefined
  const group = groupsWith(world, userId).find(({ id }) => id === groupId)
  if (!group) return undefined
  const lines = latestMessages(world, userId, group.id, REMEMBERED, 60)
  if (!lines.length) return `「${group.name}」里还没有人说话。`
  return `我看了「${group.name}」最近的聊天：\n\n${lines.join('\n')}`
}
