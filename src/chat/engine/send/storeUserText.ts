import { generateUuid } from '@/core/storage/generateUuid'
import { MessageApi } from '@/services/MessageApi'
import { toReferencePayload, type ReferencedMedia } from '../attachments/referencedMedia'
import type { ChatMessage } from '../types'
import { storeOnce } from './storeOnce'

/** Words that come back after a reload can be told from the same ones said anew only by what goes along with them. */
const thisRun = generateUuid()

interface UserText {
  content: string
  sessionId?: string
  quotedMessageId?: string
  references?: readonly ReferencedMedia[]
  /** The `attachmentsKey` of what goes along. */
  besides?: string
}

/** Has the server keep the user's words as a message of their own. Without a link they don't wait: this fails. */
export async function storeUserText({ references = [], besides, ...text }: UserText): Promise<ChatMessage> {
  const fileIds = references.map(({ fileId }) => fileId)
  const isAlone = !besides && !fileIds.length && !text.quotedMessageId
  return (await storeOnce(
    (clientId) =>
      MessageApi.createText({
        ...text,
        source: 'chat',
        clientId,
        ...(references.length && { references: toReferencePayload(references) }),
      }),
    `text:${JSON.stringify([text, fileIds, isAlone ? thisRun : besides])}`,
  )) as unknown as ChatMessage
}
