import { toast } from 'sonner'
import { releasePreviews } from '../attachments/pendingAttachments'
import type { ComposedMessage, Undelivered } from '../Conversation'
import { persistUserText, trimTrailingWhitespace } from '../persistUserText'
import { sendPendingImages } from './sendPendingImages'
import type { TurnChat } from './TurnChat'

/**
 * Sends text and pictures, and waits for the answer. Pictures go first, so that the text can speak of them.
 * They wait in the composer until they have gone up.
 */
export async function sendComposedTurn(
  chat: TurnChat,
  message: ComposedMessage,
  sessionId?: string,
): Promise<Undelivered> {
  const { images = [], quoted, scene, onShown } = message
  const content = trimTrailingWhitespace(message.text)
  const hasText = Boolean(content.trim())
  const { sent, imageFileIds } = await sendPendingImages(chat, images, sessionId)
  const hasImage = sent.length > 0
  if (!hasText && !hasImage) {
    if (images.length) toast.error('图片/附件没发出去，请重试')
    return { isTextLost: true }
  }
  const { primaryMessageId, skipUserMessage } = await persistUserText({
    userContent: content,
    tempUserMessageId: `user-temp-${Date.now()}`,
    quoted,
    hasText,
    hasLocalAttachments: hasImage,
    sessionId,
    setMessages: chat.setMessages,
  })
  onShown?.(sent.map(({ id }) => id))
  releasePreviews(sent)
  chat.scrollToBottomOnSend()
  const { needsRecovery } = await chat.sendMessage(primaryMessageId, content, {
    ...(scene && { sceneOverride: scene }),
    ...(hasImage && { hasImage, imageFileIds }),
    ...(skipUserMessage && { skipUserMessage }),
    ...(quoted && { quotedMessageId: quoted.id }),
  })
  return { isTextLost: needsRecovery }
}
