import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { MessageApi } from '@/services/MessageApi'
import { earlyToast } from '@/ui/overlays/earlyToast'
import type { PendingImage } from '../attachments/pendingAttachments'
import type { ComposedMessage } from '../Conversation'
import { appendNewChatMessages } from '../messages/mergeChatMessages'
import type { ChatMessage } from '../types'
import { attachmentsKey, storeMessageOnce } from './storeMessageOnce'
import type { TurnChat } from './TurnChat'

interface SentImages {
  sent: PendingImage[]
  imageFileIds: string[]
  hasFailed: boolean
}

/** Sends images as a separate message. Images that are missing in `sent` could not be sent and stay in the composer. */
export async function sendPendingImages(
  chat: TurnChat,
  {
    images = [],
    onProgress,
    onStored,
    signalOf,
  }: Pick<ComposedMessage, 'images' | 'onProgress' | 'onStored' | 'signalOf'>,
  sessionId?: string,
): Promise<SentImages> {
  const sent: PendingImage[] = []
  const imageFileIds: string[] = []
  let hasFailed = false
  for (const image of images) {
    onProgress?.(image.id)
    const signal = signalOf?.(image.id)
    try {
      const { videoFile, exif } = image
      const upload = await chat.uploadLivePhotoOrImage(image.file, { videoFile, exif, signal })
      if (signal?.aborted) continue
      imageFileIds.push(upload.image.id)
      sent.push(image)
    } catch (failure) {
      if (signal?.aborted) continue
      hasFailed = true
      appLogger.error('[Chat] Failed to upload pending image', { error: failureText(failure) })
      showFailure(messageOf(failure, ''))
    }
  }
  if (!sent.length) return { sent, imageFileIds, hasFailed }
  try {
    const message = await storeMessageOnce(
      (clientId) => MessageApi.createImage({ clientId, imageFileIds, content: '', source: 'chat', sessionId }),
      attachmentsKey(sent),
    )
    await onStored?.(message.id)
    chat.setMessages((messages) => appendNewChatMessages(messages, [message as unknown as ChatMessage]))
    return { sent, imageFileIds, hasFailed }
  } catch (failure) {
    // The images are uploaded, but without a message they would be gone after a reload. So they count as failed.
    appLogger.error('[Chat] Failed to create image message', { error: failureText(failure) })
    showFailure()
    return { sent: [], imageFileIds: [], hasFailed: true }
  }
}

function showFailure(reason = ''): void {
  const text = reason ? `图片发送失败：${reason}` : '图片发送失败，请重试'
  // The same id for equal messages: if twenty images fail offline, only one error is shown.
  earlyToast.error(text, { id: text })
}
