/**
 * A conversation without holes. Two stretches of it are known at most: its end, and what a search has found far back.
 * The reader sees what was found by itself, and reads on in both directions until the two meet.
 */
import { mergeChatMessages } from '../messages/mergeChatMessages'
import { isClientOnlyMessageId } from '../messages/messageIds'
import type { ChatMessage } from '../types'
import type { ChatHistoryPage } from './chatHistoryCache'

/** The page is the end. */
export interface HistoryStretches extends ChatHistoryPage {
  found: ChatHistoryPage | undefined
}

export const isFromServer = ({ id }: ChatMessage): boolean => !isClientOnlyMessageId(id)

export function isShared(some: readonly ChatMessage[], others: readonly ChatMessage[]): boolean {
  const known = new Set(some.map(({ id }) => id))
  return others.some(({ id }) => known.has(id))
}

/** Two stretches that share a message are one. It goes on upwards where the one that reaches further does. */
function joined(one: ChatHistoryPage, other: ChatHistoryPage): ChatHistoryPage | undefined {
  if (!isShared(one.messages, other.messages)) return undefined
  const { cursor, hasMore } = isShared(one.messages, other.messages.slice(0, 1)) ? one : other
  return { messages: mergeChatMessages(one.messages, other.messages), cursor, hasMore }
}

/** An unbroken page becomes a part of what it meets, or stands by itself. */
export function withPage(state: HistoryStretches, page: ChatHistoryPage): Partial<HistoryStretches> {
  const found = (state.found && joined(state.found, page)) ?? page
  // Where nothing had been said, there is no end that it could meet.
  if (!state.hasMore && !state.messages.some(isFromServer))
    return { ...found, messages: mergeChatMessages(found.messages, state.messages), found: undefined }
  const whole = joined(state, found)
  return whole ? { ...whole, found: undefined } : { found }
}

/** What the reader sees goes on with the page before it. */
export function withOlderPage(state: HistoryStretches, page: ChatHistoryPage): Partial<HistoryStretches> {
  const longer = { ...page, messages: mergeChatMessages((state.found ?? state).messages, page.messages) }
  return state.found ? { found: longer } : longer
}

export const allMessages = ({ found, messages }: HistoryStretches): ChatMessage[] =>
  found ? [...found.messages, ...messages] : messages

/** Changes messages wherever they stand. What is new belongs to the end. */
export function withChange(
  state: HistoryStretches,
  change: (messages: ChatMessage[]) => ChatMessage[],
): Partial<HistoryStretches> {
  const { found } = state
  const all = allMessages(state)
  const changed = change(all)
  // The same state again draws nothing anew.
  if (changed === all) return state
  if (!found) return { messages: changed }
  const ids = new Set(found.messages.map(({ id }) => id))
  const left = changed.filter(({ id }) => ids.has(id))
  return {
    messages: changed.filter(({ id }) => !ids.has(id)),
    found: left.length ? { ...found, messages: left } : undefined,
  }
}

/** Old messages change, too: a card far back, say. These the end has not reached yet, by their time. */
export function unreachedOf(state: HistoryStretches, news: readonly ChatMessage[]): ChatMessage[] {
  const known = new Set(allMessages(state).map(({ id }) => id))
  const { createdAt: start = '' } = state.messages.find(isFromServer) ?? {}
  return state.hasMore ? news.filter(({ id, createdAt = '' }) => !known.has(id) && createdAt < start) : []
}

/** A question that failed long ago has its place further up: it is shown when the list has reached that. */
export function withoutEarlyFailures(messages: ChatMessage[], hasMore: boolean): ChatMessage[] {
  const first = hasMore ? messages.findIndex(isFromServer) : 0
  return first > 0 ? messages.filter(({ error }, at) => at >= first || !error) : messages
}
