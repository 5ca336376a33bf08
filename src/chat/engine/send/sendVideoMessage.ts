import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { wasDeletedWhileSending } from '@/services/deletedWhileSending'
import type { PendingFile } from '../attachments/pendingAttachments'
import type { SendingMessage } from '../attachments/sendingMedia'
import type { Undelivered } from '../Conversation'
import { appendNewChatMessages } from '../messages/mergeChatMessages'
import { outgoingMessage } from '../messages/outgoingMessage'
import { extractVideoFirstFrame } from './extractVideoFirstFrame'
import type { TurnChat } from './TurnChat'

/** Sends one video with its caption. The message is shown in the list at once. */
export async function sendVideoMessage(chat: TurnChat, video: PendingFile, caption: string): Promise<Undelivered> {
  const id = `video-temp-${Date.now()}`
  const undelivered = { isTextLost: true, attachmentIds: [video.id], messageIds: [id] }
  const change = (patch: Partial<SendingMessage>) =>
    chat.setMessages((messages) => messages.map((message) => (message.id === id ? { ...message, ...patch } : message)))
  const message: SendingMessage = {
    ...outgoingMessage(id),
    type: 'video',
    content: caption || video.name,
    videoFileId: '',
    videoUrl: video.previewUrl,
    videoFile: { id: '', filename: video.name, size: video.size, mimeType: video.file.type },
  }
  chat.setMessages((messages) => appendNewChatMessages(messages, [message]))
  chat.scrollToBottomOnSend()

  const frame = extractVideoFirstFrame(video.file)
  void frame.then(({ url, width, height }) =>
    change({ ...(url && { thumbnailUrl: url }), ...(width && height && { width, height }) }),
  )
  try {
    const record = await chat.uploadVideo(video.file, {
      onProgress: (percent) => change({ uploadProgress: Math.round(percent) }),
    })
    if (wasDeletedWhileSending(id)) return {}
    const { url, duration, filename, size, mimeType } = record
    const thumbnailUrl = (record.thumbnailUrl as string | undefined) ?? (await frame).url ?? undefined
    const seconds = duration ?? undefined
    change({
      videoFileId: record.id,
      videoUrl: url,
      videoFile: { id: record.id, filename, size, mimeType, duration: seconds, thumbnailUrl },
      duration: seconds,
      thumbnailUrl,
      uploadProgress: undefined,
    })
    // Don't revoke the object URL of the video, because the user may be playing it. It takes no memory: the browser
    // reads the file from the disk.
    const { needsRecovery } = await chat.sendMessage(id, caption, { hasVideo: true, videoFileId: record.id })
    return needsRecovery ? undelivered : {}
  } catch (failure) {
    if (wasDeletedWhileSending(id)) return {}
    appLogger.error('[AIChat] 视频发送失败', { error: failureText(failure) })
    change({ sending: false, error: true })
    return undelivered
  }
}
