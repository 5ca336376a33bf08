import { cardIdentityKey } from './cardKeys'
import type { ChatMessage } from './types'

/** Brings newer copies and new messages into an open list, in the order of their making. */
export function mergeChatMessages(current: ChatMessage[], incoming: readonly ChatMessage[]): ChatMessage[] {
  if (!incoming.length) return current
  const newest = new Map(incoming.map((message) => [message.id, message]))
  const merged = current.map((message) => newest.get(message.id) ?? message)
  const known = new Set(current.map(({ id }) => id))
  for (const { id } of incoming) {
    if (known.has(id)) continue
    known.add(id)
    const message = newest.get(id)!
    const later = merged.findIndex(({ createdAt = '' }) => createdAt > (message.createdAt ?? ''))
    merged.splice(later < 0 ? merged.length : later, 0, message)
  }
  return dropBrokenReplies(dropReplacedCards(merged))
}

/** A reply that broke off here may have been finished by the server: then that one stands alone. */
function dropBrokenReplies(messages: ChatMessage[]): ChatMessage[] {
  const isBroken = ({ id, error }: ChatMessage) => Boolean(error) && id.startsWith('bot-temp-')
  if (!messages.some(isBroken)) return messages
  let turn = 0
  const turns = messages.map(({ role }) => (role === 'user' ? ++turn : turn))
  const answered = new Set(
    messages.flatMap((message, at) =>
      message.role === 'assistant' && message.type !== 'card' && !message.id.startsWith('bot-temp-') ? turns[at]! : [],
    ),
  )
  return messages.filter((message, at) => !isBroken(message) || !answered.has(turns[at]!))
}

/** A card that this device made from the stream gives way to the server's own. */
function dropReplacedCards(messages: ChatMessage[]): ChatMessage[] {
  const fromServer = new Set(
    messages
      .filter(({ type, role }) => type === 'card' && role === 'assistant')
      .map(({ card }) => cardIdentityKey(card)),
  )
  const isReplaced = ({ type, role, card }: ChatMessage): boolean => {
    const key = type === 'card' && role === 'system' ? cardIdentityKey(card) : undefined
    return key !== undefined && fromServer.has(key)
  }
  const kept = messages.filter((message) => !isReplaced(message))
  const lastDiary = kept.map(({ card }) => card?.type).lastIndexOf('diary')
  return kept.filter(({ type, card }, at) => type !== 'card' || card?.type !== 'diary_pending' || at > lastDiary)
}

export function appendNewChatMessages(current: ChatMessage[], incoming: readonly ChatMessage[]): ChatMessage[] {
  const known = new Set(current.map(({ id }) => id))
  const added = incoming.filter(({ id }) => !known.has(id) && known.add(id))
  return added.length ? [...current, ...added] : current
}
