import { generateUuid } from '@/core/storage/generateUuid'
import { MessageApi } from '@/services/MessageApi'
import { toReferencePayload, type ReferencedMedia } from '../attachments/referencedMedia'
import type { ChatMessage } from '../types'
import { storeMessageOnce } from './storeMessageOnce'

/**
 * A new id for each page load. Without it, if the user sends "好的" before and after a reload, `storeMessageOnce` could
 * mistake the second message for a retry of the first one, and it would never appear in the chat.
 */
const pageLoadId = generateUuid()

interface UserText {
  content: string
  sessionId?: string
  quotedMessageId?: string
  references?: readonly ReferencedMedia[]
  /** Identifies the attachments of this text. The same text with other attachments is a new message, not a retry. */
  attachmentsKey?: string
}

/** Stores the user's text as a separate message on the server. Rejects while offline: the text isn't queued. */
export async function storeUserText({ references = [], attachmentsKey, ...text }: UserText): Promise<ChatMessage> {
  const fileIds = references.map(({ fileId }) => fileId)
  const isAlone = !attachmentsKey && !fileIds.length && !text.quotedMessageId
  return (await storeMessageOnce(
    (clientId) =>
      MessageApi.createText({
        ...text,
        source: 'chat',
        clientId,
        ...(references.length && { references: toReferencePayload(references) }),
      }),
    `text:${JSON.stringify([text, fileIds, isAlone ? pageLoadId : attachmentsKey])}`,
  )) as unknown as ChatMessage
}
