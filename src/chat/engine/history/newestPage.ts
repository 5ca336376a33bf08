import { mergeChatMessages } from '../messages/mergeChatMessages'
import { isClientOnlyMessageId, isGreetingId, rowKeyOf } from '../messages/messageIds'
import type { ChatMessage } from '../types'
import { isShared } from './historyStretches'

const SYNC_OVERLAP_MS = 10_000

/** From when on to ask for news: a little before the latest message, in case two were written at once. */
export function sinceCursor(messages: readonly ChatMessage[]): string {
  const times = messages.map(({ createdAt }) => Date.parse(createdAt ?? '')).filter((time) => !Number.isNaN(time))
  const latest = Date.now() - SYNC_OVERLAP_MS
  return new Date(Math.min(latest, times.length ? Math.max(...times) : latest)).toISOString()
}

/** What this device alone knows: a page from the server must not wipe it away. */
export const isUnsettled = ({ sending, isStreaming, offlineQueued }: ChatMessage): boolean =>
  Boolean(sending || isStreaming || offlineQueued)

/**
 * A question that failed is nowhere but here. A recording is not among them: its sound does not outlive the page, and
 * those that wait have a queue of their own.
 */
const isFailedQuestion = ({ id, role, type, error }: ChatMessage): boolean =>
  role === 'user' && type !== 'voice' && Boolean(error) && isClientOnlyMessageId(id)

/** An answer that was stopped or broke off: until the server's copy of it comes, these are its only words. */
const isBrokenReply = ({ id, role, type, content, error }: ChatMessage): boolean =>
  role === 'assistant' && type === 'bot' && Boolean(error && content?.trim()) && isClientOnlyMessageId(id)

export const isOnlyHere = (message: ChatMessage): boolean => isFailedQuestion(message) || isBrokenReply(message)

/**
 * The list with the server's newest page in it. `copied` came from the server or from a copy, `leftover` was on its way
 * when that was made: if it never arrived, it is back as a draft. Without `hasMore` the page is the whole conversation.
 */
export function withNewestPage(
  shown: readonly ChatMessage[],
  page: readonly ChatMessage[],
  copied: ReadonlySet<string>,
  leftover: ReadonlySet<string>,
  hasMore = true,
): ChatMessage[] {
  const inPage = new Set(page.map(({ id }) => id))
  const isConnected = isShared(shown, page)
  const start = page[0]?.createdAt ?? ''
  const isKept = (message: ChatMessage): boolean => {
    const { id, createdAt = '' } = message
    // It only stood in for the page.
    if (isGreetingId(id)) return inPage.has(id)
    // What was written here meanwhile may be younger than the page. A copy that the page lacks was deleted elsewhere.
    if (inPage.has(id) || !copied.has(id) || isUnsettled(message)) return true
    if (isFailedQuestion(message) && !leftover.has(id)) return true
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
  // It stands behind the page, however wrong the device's clock is. What began a long turn is older than a short page.
  const newer = new Set(merged.filter(({ id }, at) => at > lastKnown && !inPage.has(id) && !copied.has(id)))
  return [...merged.filter((message) => !newer.has(message)), ...newer]
}

/** Puts a message where it stood in the `whole` conversation. By its time a stopped reply may come before its question. */
export function putBack(shown: ChatMessage[], message: ChatMessage, whole: readonly ChatMessage[]): ChatMessage[] {
  if (shown.some(({ id }) => id === message.id)) return shown
  const before = new Set(whole.slice(0, whole.indexOf(message)).map(({ id }) => id))
  const last = shown.map(({ id }) => before.has(id)).lastIndexOf(true)
  if (last < 0) return mergeChatMessages(shown, [message])
  return [...shown.slice(0, last + 1), message, ...shown.slice(last + 1)]
}
