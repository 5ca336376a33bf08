import { earlyToast } from '@/ui/overlays/earlyToast'
import { releasePreviews } from '../attachments/pendingAttachments'
import type { ComposedMessage, Undelivered } from '../Conversation'
import { persistUserText } from './persistUserText'
import { questionAttachments } from './questionAttachments'
import { sendPendingImages } from './sendPendingImages'
import { attachmentsKey } from './storeMessageOnce'
import type { TurnChat } from './TurnChat'

/**
 * Sends a text with images, and waits for the reply. The images are uploaded first, because the text refers to them.
 * They stay in the composer until that is done.
 */
export async function sendComposedTurn(
  chat: TurnChat,
  message: ComposedMessage,
  sessionId?: string,
): Promise<Undelivered> {
  const { text, references = [], quoted, onShown } = message
  const hasText = Boolean(text.trim())
  const { sent, imageFileIds, hasFailed } = await sendPendingImages(chat, message, sessionId)
  if (!hasText && !sent.length && !references.length) {
    if (hasFailed) earlyToast.error('图片/附件没发出去，请重试')
    return { isTextLost: true }
  }
  const { primaryMessageId, skipUserMessage } = await persistUserText({
    userContent: text,
    tempUserMessageId: `user-temp-${Date.now()}`,
    quoted,
    references,
    hasText,
    hasLocalAttachments: sent.length > 0,
    attachmentsKey: attachmentsKey(sent),
    sessionId,
    onStored: message.onStored,
    setMessages: chat.setMessages,
  })
  onShown?.([...sent.map(({ id }) => id), ...references.map(({ fileId }) => fileId)])
  releasePreviews(sent)
  chat.scrollToBottomOnSend()
  const { needsRecovery } = await chat.sendMessage(primaryMessageId, text, {
    ...questionAttachments({ imageFileIds, references }),
    ...(skipUserMessage ? { skipUserMessage } : { turnId: message.turnId }),
    ...(quoted && { quotedMessageId: quoted.id }),
  })
  if (!needsRecovery) return {}
  return { isTextLost: true, attachmentIds: references.map(({ fileId }) => fileId), messageIds: [primaryMessageId] }
}
