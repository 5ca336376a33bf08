/**
 * At most two parts of a conversation are loaded, each without gaps: the newest messages, and an older part around a
 * message that the user has jumped to. Only one part is shown at a time. It grows in both directions as the user
 * scrolls, and when the two parts meet, they are merged.
 */
import { mergeChatMessages } from '../messages/mergeChatMessages'
import { isClientOnlyMessageId } from '../messages/messageIds'
import type { ChatMessage } from '../types'
import type { ChatHistoryPage } from './chatHistoryCache'

/** The fields of `ChatHistoryPage` are the newest part, `found` is the older one. */
export interface HistoryParts extends ChatHistoryPage {
  found: ChatHistoryPage | undefined
}

export const isFromServer = ({ id }: ChatMessage): boolean => !isClientOnlyMessageId(id)

export function hasCommonMessages(some: readonly ChatMessage[], others: readonly ChatMessage[]): boolean {
  const known = new Set(some.map(({ id }) => id))
  return others.some(({ id }) => known.has(id))
}

/**
 * Merges two parts that share a message. The result has the cursor of the part that reaches further back. Returns
 * undefined if they share none.
 */
function joined(one: ChatHistoryPage, other: ChatHistoryPage): ChatHistoryPage | undefined {
  if (!hasCommonMessages(one.messages, other.messages)) return undefined
  const { cursor, hasMore } = hasCommonMessages(one.messages, other.messages.slice(0, 1)) ? one : other
  return { messages: mergeChatMessages(one.messages, other.messages), cursor, hasMore }
}

/** Merges a page into the part that it overlaps with. If there is none, the page becomes the `found` part. */
export function withPage(state: HistoryParts, page: ChatHistoryPage): Partial<HistoryParts> {
  const found = (state.found && joined(state.found, page)) ?? page
  // The conversation was empty, so there is no newest part that the page could overlap with.
  if (!state.hasMore && !state.messages.some(isFromServer))
    return { ...found, messages: mergeChatMessages(found.messages, state.messages), found: undefined }
  const whole = joined(state, found)
  return whole ? { ...whole, found: undefined } : { found }
}

/** Adds an older page to the part that is shown. */
export function withOlderPage(state: HistoryParts, page: ChatHistoryPage): Partial<HistoryParts> {
  const longer = { ...page, messages: mergeChatMessages((state.found ?? state).messages, page.messages) }
  return state.found ? { found: longer } : longer
}

export const allMessages = ({ found, messages }: HistoryParts): ChatMessage[] =>
  found ? [...found.messages, ...messages] : messages

/** Applies `change` to the messages of both parts. New messages are added to the newest part. */
export function withChange(
  state: HistoryParts,
  change: (messages: ChatMessage[]) => ChatMessage[],
): Partial<HistoryParts> {
  const { found } = state
  const all = allMessages(state)
  const changed = change(all)
  // Returning the same state avoids a render.
  if (changed === all) return state
  if (!found) return { messages: changed }
  const ids = new Set(found.messages.map(({ id }) => id))
  const left = changed.filter(({ id }) => ids.has(id))
  return {
    messages: changed.filter(({ id }) => !ids.has(id)),
    found: left.length ? { ...found, messages: left } : undefined,
  }
}

/**
 * Returns the messages of `news` that belong to older pages, which aren't loaded yet. A sync also returns old messages
 * that have changed, for example a card.
 */
export function messagesOfUnloadedPages(state: HistoryParts, news: readonly ChatMessage[]): ChatMessage[] {
  const known = new Set(allMessages(state).map(({ id }) => id))
  const { createdAt: start = '' } = state.messages.find(isFromServer) ?? {}
  return state.hasMore ? news.filter(({ id, createdAt = '' }) => !known.has(id) && createdAt < start) : []
}

/**
 * Hides failed questions that are older than the loaded messages of the server. They are shown when the list has been
 * loaded back to their time.
 */
export function withoutEarlyFailures(messages: ChatMessage[], hasMore: boolean): ChatMessage[] {
  const first = hasMore ? messages.findIndex(isFromServer) : 0
  return first > 0 ? messages.filter(({ error }, at) => at >= first || !error) : messages
}
