import { useEffect, useState } from 'react'
import { rowKeyOf } from '../messages/messageIds'
import { isSttPlaceholderText } from '../messages/speechResults'
import { messageTimeOf } from '../summaries/messageTexts'
import type { ChatMessage } from '../types'

const MAX_WAIT_MS = 120_000

/** Returns the index of the last message, not counting cards that this device has created. */
const lastMessageIndex = (messages: readonly ChatMessage[]): number =>
  messages.map(({ role, type }) => role !== 'system' || type !== 'card').lastIndexOf(true)

/** True for a voice message without recognized words. It gets no answer. */
function isUnrecognizedVoice({ type, content, voiceText }: ChatMessage): boolean {
  const text = content || voiceText
  return type === 'voice' && (!text || isSttPlaceholderText(text))
}

const isQuestionFromElsewhere = (message: ChatMessage): boolean =>
  message.role === 'user' &&
  (message.type === 'text' || message.type === 'voice') &&
  rowKeyOf(message) === message.id &&
  !isUnrecognizedVoice(message) &&
  !message.sending &&
  !message.error &&
  !message.offlineQueued

/**
 * Returns true while the server is probably generating a reply that this page doesn't receive as a stream: the question
 * was sent in another tab, or here before a reload, less than two minutes ago. Questions sent by this page itself have
 * a `rowId`, and are ignored.
 */
export function useAwaitedAnswer(messages: readonly ChatMessage[]): boolean {
  const last = messages[lastMessageIndex(messages)]
  const isAwaited = last && (last.isCutOff || isQuestionFromElsewhere(last))
  const until = isAwaited ? Date.parse(messageTimeOf(last)) + MAX_WAIT_MS : 0
  const [now, setNow] = useState(() => Date.now())
  useEffect(() => {
    if (!(until > Date.now())) return undefined
    const timer = setTimeout(() => setNow(Date.now()), until - Date.now())
    return () => clearTimeout(timer)
  }, [until])
  return until > now
}

/** Removes the error of an interrupted reply while its rest is awaited. A reply without text is removed. */
export function withoutInterruptionError(messages: ChatMessage[]): ChatMessage[] {
  const at = lastMessageIndex(messages)
  const reply = messages[at]
  if (!reply?.isCutOff) return messages
  const words = reply.content?.trim() ? [{ ...reply, error: false }] : []
  return [...messages.slice(0, at), ...words, ...messages.slice(at + 1)]
}
