import { mergeChatMessages } from '../messages/mergeChatMessages'
import { isClientOnlyMessageId, isGreetingId, rowKeyOf } from '../messages/messageIds'
import type { ChatMessage } from '../types'
import { hasCommonMessages, isFromServer } from './historyParts'

const SYNC_OVERLAP_MS = 10_000

/**
 * Returns the time from which the next sync asks for messages. It is at least ten seconds ago, so that messages written
 * during the last sync aren't missed. Only times of the server count: if this device's clock is fast, its time is in the
 * future, and the sync would find nothing. So without messages of the server, everything is requested.
 */
export function sinceCursor(messages: readonly ChatMessage[]): string {
  const times = messages.filter(isFromServer).map(({ createdAt }) => Date.parse(createdAt ?? ''))
  const latest = Math.max(0, ...times.filter((time) => !Number.isNaN(time)))
  return new Date(Math.min(latest, Date.now() - SYNC_OVERLAP_MS)).toISOString()
}

/** True while a message is being sent or received. A page from the server must not remove it. */
export const isUnsettled = ({ sending, isStreaming, offlineQueued }: ChatMessage): boolean =>
  Boolean(sending || isStreaming || offlineQueued)

/**
 * True for a failed question, which exists only on this device. Voice messages are excluded: their audio is lost on a
 * reload, and those that wait to be sent are in the voice outbox.
 */
const isFailedQuestion = ({ id, role, type, error }: ChatMessage): boolean =>
  role === 'user' && type !== 'voice' && Boolean(error) && isClientOnlyMessageId(id)

/** True for a reply that was stopped or interrupted. Until the server sends its own copy, this is the only one. */
const isBrokenReply = ({ id, role, type, content, error }: ChatMessage): boolean =>
  role === 'assistant' && type === 'bot' && Boolean(error && content?.trim()) && isClientOnlyMessageId(id)

export const isLocalOnlyMessage = (message: ChatMessage): boolean => isFailedQuestion(message) || isBrokenReply(message)

/**
 * Merges the server's newest page into the shown list. `copied` has the ids that came from the server or from a cached
 * copy. `leftover` has the ids that were being sent when that copy was stored: if the server doesn't have them, they
 * are removed here and restored as drafts. Without `hasMore` the page is the whole conversation.
 */
export function withNewestPage(
  shown: readonly ChatMessage[],
  page: readonly ChatMessage[],
  copied: ReadonlySet<string>,
  leftover: ReadonlySet<string>,
  hasMore = true,
): ChatMessage[] {
  const inPage = new Set(page.map(({ id }) => id))
  const isConnected = hasCommonMessages(shown, page)
  const start = page[0]?.createdAt ?? ''
  const isKept = (message: ChatMessage): boolean => {
    const { id, createdAt = '' } = message
    // A greeting stays only if the page contains it, because the conversation is then still empty.
    if (isGreetingId(id)) return inPage.has(id)
    // A message that isn't in `copied` is new. It is kept, because the server may not have had it yet when it sent
    // `page`.
    if (inPage.has(id) || !copied.has(id) || isUnsettled(message)) return true
    if (isFailedQuestion(message) && !leftover.has(id)) return true
    // If the server had a message and `page` doesn't contain it, it was deleted on another device, unless it is older
    // than `page`.
    return hasMore && isConnected && createdAt < start
  }
  let hasQuestion = false
  const kept = shown.filter((message) => {
    const isStaying = isKept(message) || (hasQuestion && isBrokenReply(message))
    if (message.role === 'user') hasQuestion = isStaying
    return isStaying
  })
  const merged = mergeChatMessages(kept, page)
  const standing = new Set(kept.map(rowKeyOf))
  const lastKnown = merged.map((each) => inPage.has(each.id) && standing.has(rowKeyOf(each))).lastIndexOf(true)
  // Messages that were written on this device come after the page, even if the device's clock is wrong. But if the user
  // has sent more messages at once than one page contains, the first of them are older than the page and stay before
  // it.
  const newer = new Set(merged.filter(({ id }, at) => at > lastKnown && !inPage.has(id) && !copied.has(id)))
  return [...merged.filter((message) => !newer.has(message)), ...newer]
}

/** Inserts a message at its position in `whole`. Sorted by time, a stopped reply could come before its question. */
export function putBack(shown: ChatMessage[], message: ChatMessage, whole: readonly ChatMessage[]): ChatMessage[] {
  if (shown.some(({ id }) => id === message.id)) return shown
  const before = new Set(whole.slice(0, whole.indexOf(message)).map(({ id }) => id))
  const last = shown.map(({ id }) => before.has(id)).lastIndexOf(true)
  if (last < 0) return mergeChatMessages(shown, [message])
  return [...shown.slice(0, last + 1), message, ...shown.slice(last + 1)]
}
