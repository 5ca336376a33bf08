import { rowKeyOf } from '../messages/messageIds'
import type { ChatMessage, ReplyMessage } from '../types'
import { serverTimes } from './replyText'

/** Puts the newest form of a reply where its last one stands. */
export function putReply(messages: ChatMessage[], reply: ReplyMessage): ChatMessage[] {
  // With its last word a reply gets the server's id, which the history may have brought already.
  const others = messages.filter(({ id }) => id !== reply.streamId || id === reply.id)
  const isKnown = others.some(({ id }) => id === reply.id)
  if (isKnown) return others.map((message) => (message.id === reply.id ? reply : message))
  const before = messages.findIndex(({ id }) => id === reply.streamId)
  if (before >= 0) return messages.map((message, at) => (at === before ? reply : message))
  return [...messages, reply]
}

const CONFIRMABLE = /^(user|image|voice|video|location)-temp-/

/** The server has the user's message: the turn's own bubble takes its id, else the first that waits. */
export function confirmUserMessage(
  messages: ChatMessage[],
  { id, timestamp }: { id: string; timestamp?: string },
  turnMessageId?: string,
): ChatMessage[] {
  const own = messages.findIndex((message) => message.id === turnMessageId && message.sending)
  // The history may have been quicker: then its copy is the one that stays.
  if (messages.some((message) => message.id === id)) return messages.filter((_, place) => place !== own)
  const at =
    own >= 0
      ? own
      : messages.findIndex(({ id: known, role, sending }) => sending && role === 'user' && CONFIRMABLE.test(known))
  return messages.map((message, place) =>
    place === at ? { ...message, id, rowId: rowKeyOf(message), ...serverTimes(timestamp), sending: false } : message,
  )
}
