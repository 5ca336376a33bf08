import { attachmentIds } from '../attachments/sentAttachments'
import type { ComposedMessage, Undelivered } from '../Conversation'
import type { ChatSendOptions } from '../useChatController'
import { chooseSendMode } from './chooseSendMode'
import { trimTrailingWhitespace } from './persistUserText'
import { questionAttachments } from './questionAttachments'
import { sendComposedTurn } from './sendComposedTurn'
import type { TurnChat } from './TurnChat'

type SendVideo = typeof import('./sendVideoMessage').sendVideoMessage
type SendAttachmentBatch = typeof import('./sendAttachmentBatch').sendAttachmentBatch

// Loaded lazily, so that the composer is ready earlier.
const sendVideo = async (...given: Parameters<SendVideo>): ReturnType<SendVideo> =>
  (await import('./sendVideoMessage')).sendVideoMessage(...given)
const sendBatch = async (...given: Parameters<SendAttachmentBatch>): ReturnType<SendAttachmentBatch> =>
  (await import('./sendAttachmentBatch')).sendAttachmentBatch(...given)

/** Sends a message from the composer to the assistant. `chooseSendMode` decides how. */
export async function sendComposedMessage(
  anyChat: TurnChat,
  composed: ComposedMessage,
  sessionId?: string,
): Promise<Undelivered> {
  const chat = withChoices(anyChat, composed)
  const message = { ...composed, text: trimTrailingWhitespace(composed.text) }
  const mode = chooseSendMode(message)
  if (mode === 'question' || mode === 'nothing') return sendComposedTurn(chat, message, sessionId)
  message.onShown?.()
  return mode === 'video' ? sendVideo(chat, message.files![0]!, message.text) : sendBatch(chat, message, sessionId)
}

/** Returns the skills and the topic (`scene`) that the user or the page has chosen for the answer. */
export const choicesOf = ({
  skillSlugs = [],
  scene,
}: Pick<ComposedMessage, 'skillSlugs' | 'scene'>): ChatSendOptions => ({
  ...(skillSlugs.length && { skillSlugs: [...skillSlugs] }),
  ...(scene && { sceneOverride: scene }),
})

/** Adds the chosen skills and scene to every question, however the message is sent. */
const withChoices = (chat: TurnChat, message: ComposedMessage): TurnChat => ({
  ...chat,
  sendMessage: (id, text, options) =>
    chat.sendMessage(id, text, { ...options, ...choicesOf(message), onAsked: message.onAsked }),
})

/**
 * Sends the attachments in the composer, but doesn't ask the assistant. The caller does that afterwards, for example
 * with a voice message. The caller must send `attached` with its question, or the assistant wouldn't know about the
 * attachments. Files of the drive are only listed in `attached`, because the server already has them.
 */
export async function sendAttachmentsAhead(chat: TurnChat, message: ComposedMessage, sessionId?: string) {
  let sent: ChatSendOptions = {}
  const sendMessage: TurnChat['sendMessage'] = async (_id, _text, options = {}) => {
    sent = options
    return { needsRecovery: false }
  }
  const { images = [], files = [], directories = [], references = [] } = message
  message.onShown?.()
  const hasFiles = attachmentIds({ images, files, directories, references: [] }).length > 0
  const undelivered = hasFiles
    ? await sendBatch({ ...chat, sendMessage }, { images, files, directories, text: '' }, sessionId)
    : {}
  const { imageFileIds, fileIds, videoFileId } = sent
  const videoFileIds = videoFileId ? [videoFileId] : []
  return { attached: questionAttachments({ imageFileIds, fileIds, videoFileIds, references }), undelivered }
}
