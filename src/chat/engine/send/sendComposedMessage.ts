import { attachmentIds } from '../attachments/sentAttachments'
import type { ComposedMessage, Undelivered } from '../Conversation'
import type { ChatSendOptions } from '../useChatController'
import { chooseRoad } from './chooseRoad'
import { trimTrailingWhitespace } from './persistUserText'
import { questionAttachments } from './questionAttachments'
import { sendComposedTurn } from './sendComposedTurn'
import type { TurnChat } from './TurnChat'

type SendVideo = typeof import('./sendVideoMessage').sendVideoMessage
type SendAttachmentBatch = typeof import('./sendAttachmentBatch').sendAttachmentBatch

// Their code comes with the messages, after the composer.
const sendVideo = async (...given: Parameters<SendVideo>): ReturnType<SendVideo> =>
  (await import('./sendVideoMessage')).sendVideoMessage(...given)
const sendBatch = async (...given: Parameters<SendAttachmentBatch>): ReturnType<SendAttachmentBatch> =>
  (await import('./sendAttachmentBatch')).sendAttachmentBatch(...given)

/** Sends what the composer hands over to the assistant, each kind of message on its own road. */
export async function sendComposedMessage(
  anyChat: TurnChat,
  composed: ComposedMessage,
  sessionId?: string,
): Promise<Undelivered> {
  const chat = withChoices(anyChat, composed)
  const message = { ...composed, text: trimTrailingWhitespace(composed.text) }
  const road = chooseRoad(message)
  if (road === 'question' || road === 'nothing') return sendComposedTurn(chat, message, sessionId)
  message.onShown?.()
  return road === 'video' ? sendVideo(chat, message.files![0]!, message.text) : sendBatch(chat, message, sessionId)
}

/** How the assistant is to answer, where the user or a page has chosen that. */
export const choicesOf = ({
  skillSlugs = [],
  scene,
}: Pick<ComposedMessage, 'skillSlugs' | 'scene'>): ChatSendOptions => ({
  ...(skillSlugs.length && { skillSlugs: [...skillSlugs] }),
  ...(scene && { sceneOverride: scene }),
})

/** Whatever road a question takes, the assistant hears what was chosen for it. */
const withChoices = (chat: TurnChat, message: ComposedMessage): TurnChat => ({
  ...chat,
  sendMessage: (id, text, options) =>
    chat.sendMessage(id, text, { ...options, ...choicesOf(message), onAsked: message.onAsked }),
})

/**
 * Sends what waits beside the field ahead of a question that is asked elsewhere. `attached` is how that speaks of it.
 * What lies in the drive already belongs to the question itself.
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
