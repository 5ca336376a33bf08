import type { ChatMessage } from '../types'
import { cardIdentityKey } from './cardKeys'
import { stripChatTokens } from './chatTokens'
import { isClientOnlyMessageId, rowKeyOf } from './messageIds'
import { isSttPendingText } from './speechResults'

/**
 * Merges messages from the server into the shown list, sorted by creation time. If a message is already shown, its new
 * copy takes over the same row, so that the state of a card in it isn't lost.
 */
export function mergeChatMessages(current: ChatMessage[], incoming: readonly ChatMessage[]): ChatMessage[] {
  if (!incoming.length) return current
  const merged = [...current]
  const places = new Map(current.map(({ id }, at) => [id, at]))
  const added: ChatMessage[] = []
  for (const message of new Map(incoming.map((each) => [each.id, each])).values()) {
    // If the user has sent the same text twice, the server's copy belongs to the later message.
    const at = places.get(message.id) ?? merged.map((shown) => isLocalCopy(shown, message)).lastIndexOf(true)
    if (at < 0) added.push(message)
    else merged[at] = takeOver(merged[at]!, message)
  }
  for (const message of added) {
    // A reply that is still streaming has a time of this device, whose clock may be wrong.
    const later = merged.findIndex(
      ({ createdAt = '', isStreaming }) => !isStreaming && createdAt > (message.createdAt ?? ''),
    )
    const place = later < 0 ? merged.length : later
    const broken = findBrokenReply(merged, place, message)
    if (broken < 0) merged.splice(place, 0, message)
    else merged[broken] = takeOver(merged[broken]!, message)
  }
  return dropReplacedCards(merged)
}

function takeOver(shown: ChatMessage, copy: ChatMessage): ChatMessage {
  const { role, content, voiceText, shownAt } = shown
  // The server's copy may start with instructions that a page has put before the user's text. They stay hidden.
  const hasInstructions = role === 'user' && content && copy.content?.endsWith(`\n\n---\n\n${content}`)
  // While this page is still transcribing a voice message that it has sent, the shown text stays.
  const isBeingHeard = rowKeyOf(shown) !== shown.id && isSttPendingText(content) && !copy.content && !copy.voiceText
  return {
    ...copy,
    ...(hasInstructions && { content }),
    ...(isBeingHeard && { content, voiceText }),
    ...(shownAt && { shownAt }),
    rowId: rowKeyOf(shown),
  }
}

/** Returns true if `copy` is the server's version of a card or user message that was created on this device. */
function isLocalCopy(shown: ChatMessage, copy: ChatMessage): boolean {
  if (shown.role === 'system' && shown.type === 'card') {
    const key = cardIdentityKey(shown.card)
    return key !== undefined && copy.type === 'card' && copy.role === 'assistant' && key === cardIdentityKey(copy.card)
  }
  const isOwn = shown.role === 'user' && copy.role === 'user' && isClientOnlyMessageId(shown.id)
  if (!isOwn || shown.type !== copy.type) return false
  if (shown.type !== 'text') return fileIdsOf(shown) !== '' && fileIdsOf(shown) === fileIdsOf(copy)
  // The user may send the same text again later, so the times of the two messages must be close together.
  const isOfNow = Math.abs(Date.parse(copy.createdAt ?? '') - Date.parse(shown.createdAt ?? '')) < 600_000
  return isOfNow && shown.content?.trim() === copy.content?.trim()
}

/** Each upload gets a new id, so two messages with the same file ids are the same message. */
const fileIdsOf = ({ imageFileId, imageFileIds, videoFileId, fileFileId }: ChatMessage): string =>
  [...(imageFileIds ?? [imageFileId]), videoFileId, fileFileId].filter(Boolean).join()

/**
 * If `answer` is the finished version of a reply that was interrupted on this device, returns the index of the
 * interrupted reply. Both begin with the same words. `place` is the position of `answer` by its time. The interrupted
 * reply can also be below this position, because the device's clock may be wrong.
 */
function findBrokenReply(messages: readonly ChatMessage[], place: number, answer: ChatMessage): number {
  if (!isAnswer(answer)) return -1
  const roles = messages.map((message) => message.role)
  const question = roles.slice(0, place).lastIndexOf('user')
  const nextQuestion = roles.indexOf('user', place)
  const turn = messages.slice(question + 1, nextQuestion < 0 ? undefined : nextQuestion)
  const isInterruptedCopy = (shown: ChatMessage) =>
    Boolean(shown.error) && shown.id.startsWith('bot-temp-') && beginsLike(shown, answer)
  const at = turn.map(isInterruptedCopy).lastIndexOf(true)
  return at < 0 ? -1 : question + 1 + at
}

/** True for replies to a question, false for notices that the assistant sends on its own. */
export const isAnswer = ({ role, type, noticeType, cardType }: ChatMessage): boolean =>
  role === 'assistant' && type === 'text' && !noticeType && !cardType?.startsWith('proactive:')

function beginsLike(one: ChatMessage, other: ChatMessage): boolean {
  const [first = '', second = ''] = [one, other].map(({ content = '' }) => stripChatTokens(content).slice(0, 20))
  return first.startsWith(second) || second.startsWith(first)
}

/**
 * While a reply is streaming, this device adds its cards to the list. This function removes them when the server's
 * copies are there too. Copies above the question don't count, because they belong to an earlier reply: the user may
 * ask for the same meditation every evening.
 */
function dropReplacedCards(messages: ChatMessage[]): ChatMessage[] {
  let question = 0
  const questions = messages.map(({ role }, at) => (role === 'user' ? (question = at) : question))
  const fromServer = new Map(
    messages.flatMap(({ type, role, card }, at) =>
      type === 'card' && role === 'assistant' ? [[cardIdentityKey(card), at]] : [],
    ),
  )
  const isReplaced = ({ type, role, card }: ChatMessage, at: number): boolean => {
    const key = type === 'card' && role === 'system' ? cardIdentityKey(card) : undefined
    return key !== undefined && (fromServer.get(key) ?? -1) >= questions[at]!
  }
  const kept = messages.filter((message, at) => !isReplaced(message, at))
  const lastDiary = kept.map(({ card }) => card?.type).lastIndexOf('diary')
  return kept.filter(({ type, card }, at) => type !== 'card' || card?.type !== 'diary_pending' || at > lastDiary)
}

/**
 * Adds a card that came with a reply, unless the history has already brought it. If an interrupted reply is requested
 * again, its cards come again too, and replace the first ones.
 */
export function appendChatCard(current: ChatMessage[], card: ChatMessage): ChatMessage[] {
  const key = cardIdentityKey(card.card)
  const question = current.map(({ role }) => role).lastIndexOf('user')
  const isRepeated = ({ role, type, card: known }: ChatMessage, at: number) =>
    at > question && role === 'system' && type === 'card' && key !== undefined && cardIdentityKey(known) === key
  return dropReplacedCards([...current.filter((message, at) => !isRepeated(message, at)), card])
}

export function appendNewChatMessages(current: ChatMessage[], incoming: readonly ChatMessage[]): ChatMessage[] {
  const known = new Set(current.map(({ id }) => id))
  const added = incoming.filter(({ id }) => !known.has(id) && known.add(id))
  return added.length ? [...current, ...added] : current
}
