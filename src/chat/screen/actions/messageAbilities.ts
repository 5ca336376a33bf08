import { readAloudText } from '@/chat/engine/summaries/readAloudText'
import type { ChatMessage } from '@/chat/engine/types'
import { hasSpeakableText } from '@/chat/readAloud/speechText'

/** These functions tell what the user can do with a message, such as editing, quoting or rating it. */

const isWriting = ({ id, type, sending, isStreaming }: ChatMessage): boolean =>
  Boolean(sending) || (type === 'bot' && Boolean(isStreaming)) || id.startsWith('bot-temp-')

const isNotice = ({ type, noticeType, cardType }: ChatMessage): boolean =>
  type === 'text' && Boolean(noticeType || cardType?.startsWith('proactive:'))

export const isEditable = ({ role, type, sending, offlineQueued, content, privacyLocked }: ChatMessage): boolean =>
  role === 'user' &&
  !sending &&
  !offlineQueued &&
  (type === 'text' || (type === 'voice' && !privacyLocked) || (type === 'image' && Boolean(content?.trim())))

export const isQuotable = (message: ChatMessage): boolean =>
  message.role !== 'system' && !message.sending && !(message.type === 'bot' && message.isStreaming)

/** A text answer of the assistant. Cards and notices have their own actions. */
export const isReply = (message: ChatMessage): boolean =>
  message.role === 'assistant' && (message.type === 'bot' || message.type === 'text') && !isNotice(message)

export const isRateable = (message: ChatMessage): boolean =>
  isReply(message) && !isWriting(message) && !message.error && Boolean(message.content?.trim())

/** The text that would be read aloud; empty if there is none. */
export function audibleText(message: ChatMessage): string {
  const isHeard = message.role !== 'user' && ['bot', 'text', 'card'].includes(message.type) && !isWriting(message)
  const text = isHeard ? readAloudText(message) : ''
  return hasSpeakableText(text) ? text : ''
}
