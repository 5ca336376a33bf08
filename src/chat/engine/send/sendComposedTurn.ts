import { toast } from 'sonner'
import type { PendingImage } from '../attachments/pendingAttachments'
import { persistUserText, trimTrailingWhitespace } from '../persistUserText'
import type { ChatMessage } from '../types'
import type { ChatSendOptions } from '../useChatController'
import { restoreDraftAfterFailure } from './restoreDraftAfterFailure'
import { sendPendingImages } from './sendPendingImages'
import type { TurnChat } from './TurnChat'

interface ComposedTurn {
  text: string
  images?: readonly PendingImage[]
  quoted?: Partial<ChatMessage> | null
  /** Where the text goes back if it never arrives. */
  draftScope: string
  sessionId?: string
  options?: ChatSendOptions
  /** Text and pictures stand in the list: the composer may let go of them. */
  onShown: (sentImages: readonly PendingImage[]) => void
}

/**
 * Sends what was written and waits for the answer. Pictures go first, so that the text can speak of them.
 * What never reached the server is in the composer afterwards.
 */
export async function sendComposedTurn(chat: TurnChat, turn: ComposedTurn): Promise<void> {
  const { images = [], quoted, draftScope, sessionId, options, onShown } = turn
  const content = trimTrailingWhitespace(turn.text)
  const hasText = Boolean(content.trim())
  const { sent, imageFileIds } = await sendPendingImages(chat, images, sessionId)
  const hasImage = sent.length > 0
  if (!hasText && !hasImage) {
    if (images.length) toast.error('图片/附件没发出去，请重试')
    return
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
  onShown(sent)
  chat.scrollToBottomOnSend()
  const { needsRecovery } = await chat.sendMessage(primaryMessageId, content, {
    ...options,
    ...(hasImage && { hasImage, imageFileIds }),
    ...(skipUserMessage && { skipUserMessage }),
    ...(quoted && { quotedMessageId: quoted.id }),
  })
  if (needsRecovery) restoreDraftAfterFailure(draftScope, content)
}
