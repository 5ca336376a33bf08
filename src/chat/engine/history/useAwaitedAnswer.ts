import { useEffect, useState } from 'react'
import { rowKeyOf } from '../messages/messageIds'
import { isSttPlaceholderText } from '../messages/speechResults'
import { messageTimeOf } from '../summaries/messageTexts'
import type { ChatMessage } from '../types'

const YOUNG_MS = 120_000

/** The last thing said, with the place it has; cards come besides. */
const lastSaid = (messages: readonly ChatMessage[]): number =>
  messages.map(({ role, type }) => role !== 'system' || type !== 'card').lastIndexOf(true)

const isOwnQuestion = (message: ChatMessage): boolean =>
  message.role === 'user' &&
  (message.type === 'text' || message.type === 'voice') &&
  rowKeyOf(message) === message.id &&
  // What nobody could hear is no question.
  !isSttPlaceholderText(message.content || message.voiceText) &&
  !message.sending &&
  !message.error &&
  !message.offlineQueued

/**
 * Whether an answer is on its way that this page does not hear: the question was sent in another tab, or here before a
 * reload. What was sent here keeps its first id, and its own reply says how it stands.
 */
export function useAwaitedAnswer(messages: readonly ChatMessage[]): boolean {
  const last = messages[lastSaid(messages)]
  const isAwaited = last && (last.isCutOff || isOwnQuestion(last))
  const until = isAwaited ? Date.parse(messageTimeOf(last)) + YOUNG_MS : 0
  const [now, setNow] = useState(() => Date.now())
  useEffect(() => {
    if (!(until > Date.now())) return undefined
    const timer = setTimeout(() => setNow(Date.now()), until - Date.now())
    return () => clearTimeout(timer)
  }, [until])
  return until > now
}

/** While the rest of a reply is awaited, it has not failed. */
export function withoutCut(messages: ChatMessage[]): ChatMessage[] {
  const at = lastSaid(messages)
  const reply = messages[at]
  if (!reply?.isCutOff) return messages
  const words = reply.content?.trim() ? [{ ...reply, error: false }] : []
  return [...messages.slice(0, at), ...words, ...messages.slice(at + 1)]
}
