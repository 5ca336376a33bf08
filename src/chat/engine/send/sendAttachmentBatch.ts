import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { MessageApi } from '@/services/MessageApi'
import { isVideoFile } from '../attachments/attachmentKinds'
import {
  mergeAttachmentEntries,
  type AttachmentEntry,
  type PendingFile,
  type PendingImage,
} from '../attachments/pendingAttachments'
import type { SendingMessage, SentMediaItem } from '../attachments/sendingMedia'
import { appendNewChatMessages } from '../messages/mergeChatMessages'
import { outgoingMessage } from '../messages/outgoingMessage'
import type { ChatMessage } from '../types'
import type { TurnChat } from './TurnChat'
import { uploadBatchMedia } from './uploadBatchMedia'

export interface AttachmentBatch {
  images: readonly PendingImage[]
  /** Films and documents. */
  files: readonly PendingFile[]
  text: string
  quoted?: Partial<ChatMessage> | null
  sessionId?: string
}

interface BatchOutcome {
  /** Ids of what did not arrive; it stands in the list, marked. */
  failedIds: string[]
  /** The text never arrived either. */
  isTextLost: boolean
}

type Change = (id: string, next: (message: SendingMessage) => SendingMessage) => void

const FAILED = { sending: false, error: true }

/**
 * Sends films and documents, with the pictures and the text that go with them. Everything stands in the list
 * at once and fills while it goes up; the reply begins when all of it has arrived or failed.
 */
export async function sendAttachmentBatch(chat: TurnChat, batch: AttachmentBatch): Promise<BatchOutcome> {
  const { images, files, text } = batch
  const batchId = Date.now()
  const videos = files.filter(({ file }) => isVideoFile(file))
  const documents = files
    .filter(({ file }) => !isVideoFile(file))
    .map((file, at) => ({ ...file, messageId: `file-batch-${batchId}-${at}` }))
  const media = mergeAttachmentEntries(images, videos)
  const mediaId = `media-batch-${batchId}`
  const send = { source: 'chat', sessionId: batch.sessionId, content: '' }

  const change: Change = (id, next) =>
    chat.setMessages((messages) => messages.map((message) => (message.id === id ? next(message) : message)))
  const fail = (id: string) => change(id, (message) => ({ ...message, ...FAILED }))
  const replace = (id: string, stored: unknown) => change(id, () => stored as ChatMessage)

  const placeholders = [
    ...(media.length ? [{ ...outgoingMessage(mediaId), ...mediaFields(media) }] : []),
    ...documents.map(({ messageId, name }) => ({ ...outgoingMessage(messageId), ...documentFields(name) })),
  ]
  chat.setMessages((messages) => appendNewChatMessages(messages, placeholders))
  chat.scrollToBottomOnSend()
  const textMessage = text ? await sendText(chat, batch, `text-batch-${batchId}`) : undefined

  const uploads = await uploadBatchMedia(chat, media, (place, patch) =>
    change(mediaId, (message) =>
      videos.length ? patchItem(message, place, patch) : patchPicture(message, place, patch),
    ),
  )
  const idsOf = (kind: AttachmentEntry['kind']) =>
    uploads.flatMap(({ id }, at) => (id && media[at]!.kind === kind ? id : []))
  const imageFileIds = idsOf('image')
  const videoFileIds = idsOf('file')

  const fileIds: string[] = []
  const failedIds: string[] = []
  for (const { id, messageId, file } of documents) {
    try {
      const record = await chat.uploadFile(file, {
        onProgress: (percent) => change(messageId, (message) => ({ ...message, uploadProgress: Math.round(percent) })),
      })
      fileIds.push(record.id)
      replace(messageId, await MessageApi.createFile({ ...send, fileFileId: record.id }))
    } catch (failure) {
      appLogger.error('[AIChat] 附件批次文档上传失败', { error: failureText(failure) })
      fail(messageId)
      failedIds.push(id)
    }
  }

  let mediaMessageId: string | undefined
  if (media.length) {
    try {
      if (!(videos.length ? videoFileIds : imageFileIds).length) throw new Error('Nothing was uploaded')
      const mediaOrder = uploads.flatMap(({ id }) => id ?? [])
      const stored = videos.length
        ? await MessageApi.createVideo({
            ...send,
            videoFileIds,
            ...(imageFileIds.length && { imageFileIds }),
            mediaOrder,
          })
        : await MessageApi.createImage({ ...send, imageFileIds })
      replace(mediaId, stored)
      mediaMessageId = stored.id
    } catch (failure) {
      appLogger.error('[AIChat] 媒体组消息发送失败', { error: failureText(failure) })
      fail(mediaId)
    }
    media.forEach((entry, at) => {
      if (!mediaMessageId || !uploads[at]!.id) failedIds.push(pendingOf(entry).id)
    })
  }

  const hasArrived = imageFileIds.length + videoFileIds.length + fileIds.length > 0
  if (!hasArrived && !textMessage?.isStored) {
    if (textMessage) fail(textMessage.id)
    return { failedIds, isTextLost: Boolean(textMessage) }
  }
  const { needsRecovery } = await chat.sendMessage(
    textMessage?.id ?? mediaMessageId ?? documents[0]?.messageId ?? '',
    text,
    {
      ...(imageFileIds.length && { hasImage: true, imageFileIds }),
      ...(fileIds.length && { hasFile: true, fileId: fileIds[0], fileIds }),
      ...(videoFileIds.length && { hasVideo: true, videoFileId: videoFileIds[0] }),
      skipUserMessage: !textMessage || textMessage.isStored,
    },
  )
  return { failedIds, isTextLost: needsRecovery }
}

const pendingOf = (entry: AttachmentEntry) => (entry.kind === 'image' ? entry.image : entry.file)

const documentFields = (name: string) => ({ type: 'file' as const, content: name, fileFileId: '', uploadProgress: 0 })

function mediaFields(media: readonly AttachmentEntry[]) {
  const urls = media.map((entry) => (entry.kind === 'image' ? entry.image.url : (entry.file.previewUrl ?? '')))
  if (media.every(({ kind }) => kind === 'image'))
    return { type: 'image' as const, content: '', imageUrl: urls[0], imageUrls: urls, uploadedCount: 0 }
  const mediaItems = media.map((entry, at): SentMediaItem => ({
    kind: entry.kind === 'image' ? 'image' : 'video',
    id: `local-${pendingOf(entry).id}`,
    url: urls[at],
    uploading: true,
  }))
  return { type: 'video' as const, content: '', videoFileId: '', mediaItems }
}

/** The server has the text before any of the files, so that a lost connection costs no words. */
async function sendText(chat: TurnChat, { text, quoted, sessionId }: AttachmentBatch, id: string) {
  const own: ChatMessage = {
    ...outgoingMessage(id),
    type: 'text',
    content: text,
    ...(quoted && { quotedMessage: quoted, quotedMessageId: quoted.id }),
  }
  const show = (message: ChatMessage) => chat.setMessages((messages) => appendNewChatMessages(messages, [message]))
  try {
    const stored = await MessageApi.createText(
      { content: text, source: 'chat', sessionId, quotedMessageId: quoted?.id, clientId: generateUuid() },
      { queueOffline: false },
    )
    show({ ...own, ...(stored as unknown as ChatMessage), sending: false })
    return { id: stored.id, isStored: true }
  } catch (failure) {
    appLogger.error('[AIChat] 附件批次文字消息入库失败', { error: failureText(failure) })
    show(own)
    return { id, isStored: false }
  }
}

const patchItem = (message: SendingMessage, place: number, patch: SentMediaItem): SendingMessage => ({
  ...message,
  mediaItems: message.mediaItems?.map((item, at) => (at === place ? { ...item, ...patch } : item)),
})

function patchPicture(message: SendingMessage, place: number, { url }: SentMediaItem): SendingMessage {
  if (!url) return message
  const imageUrls = message.imageUrls?.map((shown, at) => (at === place ? url : shown))
  return { ...message, imageUrl: imageUrls?.[0], imageUrls, uploadedCount: (message.uploadedCount ?? 0) + 1 }
}
