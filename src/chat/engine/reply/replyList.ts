import { rowKeyOf } from '../messages/messageIds'
import type { ChatMessage, ReplyMessage } from '../types'
import { serverTimes } from './replyText'

/** Replaces the previous state of a reply in the list, or adds the reply at the end. */
export function putReply(messages: ChatMessage[], reply: ReplyMessage): ChatMessage[] {
  // When a reply ends, it gets the server's id. If the history has already added a message with this id, that message
  // is replaced, and the one with the temporary id is removed.
  const others = messages.filter(({ id }) => id !== reply.streamId || id === reply.id)
  const isKnown = others.some(({ id }) => id === reply.id)
  if (isKnown) return others.map((message) => (message.id === reply.id ? reply : message))
  const before = messages.findIndex(({ id }) => id === reply.streamId)
  if (before >= 0) return messages.map((message, at) => (at === before ? reply : message))
  return [...messages, reply]
}

const CONFIRMABLE = /^(user|image|voice|video|location)-temp-/

/**
 * Called when the server has stored the user's message. Gives the server's id to the local message `turnMessageId`. If
 * the list doesn't contain that message, the first one that is being sent gets the id.
 */
export function confirmUserMessage(
  messages: ChatMessage[],
  { id, timestamp }: { id: string; timestamp?: string },
  turnMessageId?: string,
): ChatMessage[] {
  const own = messages.findIndex((message) => message.id === turnMessageId && message.sending)
  // The history may have already brought the server's copy. Then the local message is removed.
  if (messages.some((message) => message.id === id)) return messages.filter((_, place) => place !== own)
  const at =
    own >= 0
      ? own
      : messages.findIndex(({ id: known, role, sending }) => sending && role === 'user' && CONFIRMABLE.test(known))
  return messages.map((message, place) =>
    place === at ? { ...message, id, rowId: rowKeyOf(message), ...serverTimes(timestamp), sending: false } : message,
  )
}
