import { appLogger } from '@/core/log/appLogger'
import type { ReferencedMedia } from '../attachments/referencedMedia'
import { appendNewChatMessages } from '../messages/mergeChatMessages'
import { outgoingMessage } from '../messages/outgoingMessage'
import type { ChatMessage, ChatReference } from '../types'
import { storeUserText } from './storeUserText'

interface UserText {
  userContent: string
  tempUserMessageId: string
  quoted?: Partial<ChatMessage> | null
  references?: readonly ReferencedMedia[]
  hasText: boolean
  hasLocalAttachments: boolean
  attachmentsKey?: string
  sessionId?: string
  insertIntoMessages?: boolean
  persistQuotedText?: boolean
  onStored?: (messageId: string) => Promise<unknown>
  setMessages: (change: (messages: ChatMessage[]) => ChatMessage[]) => void
}

interface PersistedText {
  /** Id of the message in the list that has the text of this turn. */
  primaryMessageId: string
  /** The text is stored already: the reply stream must not store it again. */
  skipUserMessage: boolean
}

/**
 * Adds the user's text to the list. A text with attachments or references is stored on the server first, as a separate
 * message. With `persistQuotedText`, this also applies to a text with a quote. Any other text is sent later, with the
 * request for the reply.
 */
export async function persistUserText(turn: UserText): Promise<PersistedText> {
  const { userContent, tempUserMessageId, quoted, references = [], hasText, hasLocalAttachments } = turn
  const { attachmentsKey, sessionId, insertIntoMessages = true, persistQuotedText = false, setMessages } = turn
  const quotedMessageId = quoted?.id
  const hasReferenced = references.length > 0
  const insert = (message: ChatMessage) =>
    insertIntoMessages && setMessages((messages) => appendNewChatMessages(messages, [message]))
  const own: ChatMessage = {
    ...outgoingMessage(tempUserMessageId),
    type: 'text',
    content: userContent,
    ...(quoted && { quotedMessage: quoted, quotedMessageId }),
    ...(hasReferenced && { references: references as unknown as ChatReference[] }),
  }

  const isStoredFirst = hasReferenced || (hasText && (hasLocalAttachments || persistQuotedText))
  if (!isStoredFirst) {
    if (!hasText) return { primaryMessageId: tempUserMessageId, skipUserMessage: hasLocalAttachments }
    insert(own)
    return { primaryMessageId: tempUserMessageId, skipUserMessage: false }
  }
  try {
    const stored = await storeUserText({ content: userContent, sessionId, quotedMessageId, references, attachmentsKey })
    await turn.onStored?.(stored.id)
    insert({ ...own, ...stored, references: own.references, role: 'user', type: 'text', sending: false })
    return { primaryMessageId: stored.id, skipUserMessage: true }
  } catch (failure) {
    appLogger.error('[Chat] Failed to create text message', { error: String(failure) })
    insert(own)
    return { primaryMessageId: tempUserMessageId, skipUserMessage: false }
  }
}

export const trimTrailingWhitespace = (text: string): string => text.trimEnd()
