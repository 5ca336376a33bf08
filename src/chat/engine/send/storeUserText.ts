import { generateUuid } from '@/core/storage/generateUuid'
import { MessageApi } from '@/services/MessageApi'
import { toReferencePayload, type ReferencedMedia } from '../attachments/referencedMedia'
import type { ChatMessage } from '../types'
import { storeMessageOnce } from './storeMessageOnce'

/**
 * Part of the key of a text without attachments and quote. With it, an equal text after a reload, for example "好的",
 * counts as a new message and not as a repeated request.
 */
const pageLoadId = generateUuid()

interface UserText {
  content: string
  sessionId?: string
  quotedMessageId?: string
  references?: readonly ReferencedMedia[]
  /** Identifies the attachments (`attachmentsKey`). If they differ, an equal text is a new message, not a retry. */
  besides?: string
}

/** Stores the user's text as a separate message on the server. Rejects while offline: the text isn't queued. */
export async function storeUserText({ references = [], besides, ...text }: UserText): Promise<ChatMessage> {
  const fileIds = references.map(({ fileId }) => fileId)
  const isAlone = !besides && !fileIds.length && !text.quotedMessageId
  return (await storeMessageOnce(
    (clientId) =>
      MessageApi.createText({
        ...text,
        source: 'chat',
        clientId,
        ...(references.length && { references: toReferencePayload(references) }),
      }),
    `text:${JSON.stringify([text, fileIds, isAlone ? pageLoadId : besides])}`,
  )) as unknown as ChatMessage
}
