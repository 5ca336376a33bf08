import { readAloudText } from '@/chat/engine/summaries/readAloudText'
import type { ChatMessage } from '@/chat/engine/types'
import { hasSpeakableText } from '@/chat/readAloud/speechText'

/** What can be done with a message, as far as the message itself decides. */

const isWriting = ({ id, type, sending, isStreaming }: ChatMessage): boolean =>
  Boolean(sending) || (type === 'bot' && Boolean(isStreaming)) || id.startsWith('bot-temp-')

const isNotice = ({ type, noticeType, cardType }: ChatMessage): boolean =>
  type === 'text' && Boolean(noticeType || cardType?.startsWith('proactive:'))

export const isEditable = ({ role, type, sending, content, privacyLocked }: ChatMessage): boolean =>
  role === 'user' &&
  !sending &&
  (type === 'text' || (type === 'voice' && !privacyLocked) || (type === 'image' && Boolean(content?.trim())))

export const isQuotable = (message: ChatMessage): boolean =>
  message.role !== 'system' && !message.sending && !(message.type === 'bot' && message.isStreaming)

/** Words of the assistant; cards and notices have actions of their own. */
export const isReply = (message: ChatMessage): boolean =>
  message.role === 'assistant' && (message.type === 'bot' || message.type === 'text') && !isNotice(message)

export const isRateable = (message: ChatMessage): boolean =>
  isReply(message) && !isWriting(message) && !message.error && Boolean(message.content?.trim())

/** What the voice would say; empty where there is nothing to hear. */
export function audibleText(message: ChatMessage): string {
  const isHeard = message.role !== 'user' && ['bot', 'text', 'card'].includes(message.type) && !isWriting(message)
  const text = isHeard ? readAloudText(message) : ''
  return hasSpeakableText(text) ? text : ''
}
