import type { ChatMessage } from '../types'
import { cardIdentityKey } from './cardKeys'
import { stripChatTokens } from './chatTokens'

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

const isTemporary = ({ id }: ChatMessage): boolean => id.startsWith('bot-temp-')

/** The first words tell a reply from a notice that came after it. */
function beginsLike(one: ChatMessage, other: ChatMessage): boolean {
  const [first, second] = [one, other].map(({ content = '' }) => stripChatTokens(content).slice(0, 20)) as [
    string,
    string,
  ]
  return first.startsWith(second) || second.startsWith(first)
}

/** A reply that broke off here may have been finished by the server: then that one stands alone. */
function dropBrokenReplies(messages: ChatMessage[]): ChatMessage[] {
  const isBroken = (message: ChatMessage) => Boolean(message.error) && isTemporary(message)
  if (!messages.some(isBroken)) return messages
  let turn = 0
  const turns = messages.map(({ role }) => (role === 'user' ? ++turn : turn))
  const isAnswer = (message: ChatMessage) =>
    message.role === 'assistant' &&
    message.type === 'text' &&
    !isTemporary(message) &&
    !message.noticeType &&
    !message.cardType?.startsWith('proactive:')
  const isFinished = (broken: ChatMessage, turnOfBroken: number) =>
    messages.some((message, at) => turns[at] === turnOfBroken && isAnswer(message) && beginsLike(message, broken))
  return messages.filter((message, at) => !isBroken(message) || !isFinished(message, turns[at]!))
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
