import { MessageApi } from '@/services/MessageApi'
import { toReferencePayload, type ReferencedMedia } from '../attachments/referencedMedia'
import type { ChatMessage } from '../types'
import { storeOnce } from './storeOnce'

interface UserText {
  content: string
  sessionId?: string
  quotedMessageId?: string
  references?: readonly ReferencedMedia[]
}

/** Has the server keep the user's words as a message of their own. Without a link they don't wait: this fails. */
export const storeUserText = async ({ references = [], ...text }: UserText): Promise<ChatMessage> =>
  (await storeOnce(
    (clientId) =>
      MessageApi.createText({
        ...text,
        source: 'chat',
        clientId,
        ...(references.length && { references: toReferencePayload(references) }),
      }),
    `text:${JSON.stringify([text, references.map(({ fileId }) => fileId)])}`,
  )) as unknown as ChatMessage
