import { showsPrivateFile, type PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { withoutQuotedContent } from '@/chat/engine/summaries/buildQuotePreview'
import type { GroupMessage, GroupMessagePage } from '@/services/GroupsApi'

export const RECALL_MS = 120_000

type Messages = readonly GroupMessage[]

const timeOf = ({ createdAt }: GroupMessage): number => Date.parse(createdAt)

const inOrder = (messages: Messages): Messages => [...messages].sort((a, b) => timeOf(a) - timeOf(b))

/** A recalled message must not stay readable in the messages that quote it. */
function withoutQuotesOf(messages: Messages, id: string, isDeleted = false): Messages {
  const strip = (message: GroupMessage): GroupMessage => {
    const { quoted } = message
    if (quoted?.id !== id) return message
    const { role, authorName } = quoted
    return { ...message, quoted: isDeleted ? null : { id, role, authorName, type: 'text', content: '消息已撤回' } }
  }
  return messages.some(({ quoted }) => quoted?.id === id) ? messages.map(strip) : messages
}

export const withoutMessage = (messages: Messages, gone: string): Messages =>
  withoutQuotesOf(messages, gone, true).filter(({ id }) => id !== gone)

/** Replaces a known message without moving it, or adds a new one. */
export function upsertGroupMessage(held: Messages, message: GroupMessage): Messages {
  const messages = message.recalled ? withoutQuotesOf(held, message.id) : held
  const isKnown = messages.some(({ id }) => id === message.id)
  if (!isKnown) return inOrder([...messages, message])
  return messages.map((each) => (each.id === message.id ? message : each))
}

export function mergeGroupMessages(messages: Messages, others: Messages): Messages {
  const merged = new Map([...messages, ...others].map((message) => [message.id, message]))
  return inOrder([...merged.values()])
}

/** The loaded part of a conversation. */
export interface LoadedMessages {
  messages: Messages
  /** Id of the oldest loaded message. Null if there are no older ones. */
  cursor: string | null
  hasMore: boolean
}

/** Whether so many messages were missed that the newest page doesn't overlap with the loaded ones. */
export const isFarFrom = (held: LoadedMessages, page: GroupMessagePage): boolean =>
  page.hasMore && !page.messages.some(({ id }) => held.messages.some((message) => message.id === id))

/**
 * Puts the newest page in place of the loaded messages from the same period, so that deleted messages disappear. If the
 * page doesn't overlap with the loaded messages, it replaces all of them.
 */
export function mergeNewestPage(held: LoadedMessages, page: GroupMessagePage): LoadedMessages {
  const newest = { messages: page.messages, cursor: page.nextCursor ?? null, hasMore: page.hasMore }
  if (!page.hasMore || isFarFrom(held, page)) return newest
  const begin = timeOf(page.messages[0]!)
  const older = held.messages.filter((message) => timeOf(message) < begin)
  if (!older.length) return newest
  return { ...held, messages: [...older, ...page.messages] }
}

/**
 * Adds older messages, or those around an old message that the user has opened. If there is a gap between them and the
 * loaded messages, `cursor` stays the same, so that scrolling up loads the missing messages.
 */
export function mergeMessagesAround(held: LoadedMessages, around: LoadedMessages): LoadedMessages {
  const ids = new Set(held.messages.map(({ id }) => id))
  const messages = mergeGroupMessages(held.messages, around.messages)
  const isJoined = around.messages.some(({ id }) => ids.has(id)) && messages[0] === around.messages[0]
  return isJoined ? { ...around, messages } : { ...held, messages }
}

export function canRecallGroupMessage(message: GroupMessage, userId: string | undefined, now = Date.now()): boolean {
  const { recalled, unsent, role, author } = message
  return (
    !recalled &&
    !unsent &&
    role === 'user' &&
    Boolean(userId) &&
    author?.id === userId &&
    now - timeOf(message) <= RECALL_MS
  )
}

/**
 * Called when files were moved into the private space. Removes the files from their messages, and from quotes of these
 * messages.
 */
export function withoutPrivateFiles(messages: Messages, change: PrivacyChange): Messages {
  const isGone = (file?: { id?: string } | null) => Boolean(file?.id && change.fileIds.includes(file.id))
  const hide = (message: GroupMessage): GroupMessage => {
    const { image, video, audio, file, content } = message
    const gone = Object.entries({ image, video, audio, file }).filter(([, each]) => isGone(each))
    if (gone.length) {
      const isName = [video, file].some((each) => each && each.filename === content)
      const none = Object.fromEntries(gone.map(([name]) => [name, null]))
      return { ...message, ...none, ...(isName && { content: '' }), privacyLocked: true }
    }
    return image && isGone(image.livePhotoVideo) ? { ...message, image: { ...image, livePhotoVideo: null } } : message
  }
  const hidden = messages.map(hide)
  const bereft = new Set(hidden.filter((message, at) => message !== messages[at]).map(({ id }) => id))
  const shows = showsPrivateFile(change)
  const left = hidden.map((message) => {
    const { quoted } = message
    const isTouched = quoted && (bereft.has(quoted.id) || shows(quoted))
    return isTouched ? { ...message, quoted: withoutQuotedContent(quoted) } : message
  })
  return left.some((message, at) => message !== messages[at]) ? left : messages
}

/** Returns the ids of the files in `before` whose messages the server has marked as private since then. */
export function filesMadePrivate(before: Messages, now: Messages): string[] {
  const locked = new Set(now.flatMap(({ id, privacyLocked }) => (privacyLocked ? id : [])))
  const filesOf = ({ image, video, audio, file }: GroupMessage) => [image, video, audio, file]
  return before
    .filter(({ id }) => locked.has(id))
    .flatMap(filesOf)
    .flatMap((file) => file?.id ?? [])
}

/** Whether a message is only shown as a line between the others, without any actions. */
export const isNotice = ({ recalled, role, type }: GroupMessage): boolean =>
  Boolean(recalled) || role === 'system' || type === 'system'
