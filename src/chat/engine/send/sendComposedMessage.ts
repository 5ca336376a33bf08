import { isVideoFile } from '../attachments/attachmentKinds'
import type { ComposedMessage, Undelivered } from '../Conversation'
import { trimTrailingWhitespace } from '../persistUserText'
import type { ChatSendOptions } from '../useChatController'
import { sendAttachmentBatch } from './sendAttachmentBatch'
import { sendComposedTurn } from './sendComposedTurn'
import { sendVideoMessage } from './sendVideoMessage'
import type { TurnChat } from './TurnChat'

/** Sends what the composer hands over to the assistant, each kind of message on its own road. */
export async function sendComposedMessage(
  chat: TurnChat,
  message: ComposedMessage,
  sessionId?: string,
): Promise<Undelivered> {
  const { images = [], files = [], onShown } = message
  const [first] = files
  if (!first) return sendComposedTurn(chat, message, sessionId)
  if (files.length > 1 || images.length || !isVideoFile(first.file)) return sendBatch(chat, message, sessionId)
  onShown?.()
  const hasArrived = await sendVideoMessage(chat, first, trimTrailingWhitespace(message.text))
  return hasArrived ? {} : { isTextLost: true, attachmentIds: [first.id] }
}

/** Sends what waits beside the field ahead of a question that is asked elsewhere. `attached` is how that speaks of it. */
export async function sendAttachmentsAhead(chat: TurnChat, message: ComposedMessage, sessionId?: string) {
  let attached: ChatSendOptions = {}
  const sendMessage: TurnChat['sendMessage'] = async (_id, _text, options = {}) => {
    attached = options
    return { needsRecovery: false }
  }
  const hasAny = message.images?.length || message.files?.length
  const undelivered = hasAny ? await sendBatch({ ...chat, sendMessage }, { ...message, text: '' }, sessionId) : {}
  return { attached, undelivered }
}

async function sendBatch(chat: TurnChat, message: ComposedMessage, sessionId?: string): Promise<Undelivered> {
  const { images = [], files = [], quoted, onShown } = message
  onShown?.()
  const text = trimTrailingWhitespace(message.text)
  const { failedIds, isTextLost } = await sendAttachmentBatch(chat, { images, files, text, quoted, sessionId })
  return { isTextLost, attachmentIds: failedIds }
}
