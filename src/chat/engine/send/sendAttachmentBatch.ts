import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isVideoFile } from '@/media/files/isVideoFile'
import { wasDeletedWhileSending } from '@/services/deletedWhileSending'
import { MessageApi } from '@/services/MessageApi'
import {
  mergeAttachmentEntries,
  type AttachmentEntry,
  type PendingDirectory,
  type PendingFile,
} from '../attachments/pendingAttachments'
import type { ComposedMessage, Undelivered } from '../Conversation'
import {
  outgoingDirectory,
  outgoingDocument,
  outgoingMedia,
  outgoingText,
  pendingOf,
  withMediaPatch,
} from './batchMessages'
import { BatchRows } from './BatchRows'
import { directoryCard } from './directoryCard'
import { questionAttachments } from './questionAttachments'
import { attachmentsKey, storeMessageOnce } from './storeMessageOnce'
import { storeUserText } from './storeUserText'
import type { TurnChat } from './TurnChat'
import { uploadBatchMedia } from './uploadBatchMedia'
import { uploadPendingDirectory } from './uploadPendingDirectory'

interface Batch {
  chat: TurnChat
  rows: BatchRows
  /** Fields that are sent with every message of the batch. */
  send: { source: 'chat'; sessionId?: string; content: string }
  /** Ids of the attachments that could not be sent. */
  lostIds: string[]
}

/**
 * Sends files and folders together with images and a text. Everything is shown in the list at once and updated during
 * the upload. The server stores the messages in the same order, so that they don't change their position later. The
 * assistant is asked when all messages have been sent or have failed.
 */
export async function sendAttachmentBatch(
  chat: TurnChat,
  message: ComposedMessage,
  sessionId?: string,
): Promise<Undelivered> {
  const { text, images = [], files = [], directories = [], references = [], quoted } = message
  const rows = new BatchRows(chat, message.onStored)
  const batch: Batch = { chat, rows, send: { source: 'chat', sessionId, content: '' }, lostIds: [] }
  const batchId = Date.now()
  const textId = `text-batch-${batchId}`
  const mediaId = `media-batch-${batchId}`
  const isVideo = ({ file }: PendingFile) => isVideoFile(file)
  const media = mergeAttachmentEntries(images, files.filter(isVideo))
  const documents = files
    .filter((file) => !isVideo(file))
    .map((file, at) => ({ file, rowId: `file-batch-${batchId}-${at}` }))
  const folders = directories.map((folder, at) => ({ folder, rowId: `directory-batch-${batchId}-${at}` }))
  const hasWords = Boolean(text || references.length)

  rows.show([
    ...(hasWords ? [outgoingText(textId, message)] : []),
    ...(media.length ? [outgoingMedia(mediaId, media)] : []),
    ...documents.map(({ file, rowId }) => outgoingDocument(rowId, file)),
    ...folders.map(({ folder, rowId }) => outgoingDirectory(rowId, folder)),
  ])
  chat.scrollToBottomOnSend()
  const storeWords = async () => {
    const stored = hasWords ? await storeText(message, sessionId) : undefined
    if (stored) await rows.store(textId, stored)
    return stored
  }
  let storedText = await storeWords()
  const sentMedia = media.length ? await sendMedia(batch, media, mediaId) : undefined
  const fileIds = new Map<string, string | undefined>()
  for (const { file, rowId } of documents) fileIds.set(rowId, await sendDocument(batch, file, rowId))
  for (const { folder, rowId } of folders) await sendDirectory(batch, folder, rowId)

  const { lostIds } = batch
  const hasArrived = [mediaId, ...[...documents, ...folders].map(({ rowId }) => rowId)].some(rows.isStored)
  // If the user has deleted the text meanwhile, the assistant isn't asked about it, and it doesn't go back into the
  // composer.
  const asks = hasWords && !wasDeletedWhileSending(textId)
  const named = asks ? references : []
  if (!hasArrived && !(asks && storedText)) {
    if (asks) rows.fail(textId)
    return {
      isTextLost: asks,
      attachmentIds: [...lostIds, ...named.map(({ fileId }) => fileId)],
      messageIds: rows.failedIds,
    }
  }
  // If storing the text has failed, try again. The server may have stored it although the response was lost. If the text
  // were then sent with the question too, the user would see it twice.
  if (asks) storedText ??= await storeWords()
  const shownMedia = rows.isStored(mediaId) ? sentMedia : undefined
  const questionId = asks ? (storedText?.id ?? textId) : (shownMedia?.messageId ?? '')
  const { needsRecovery } = await chat.sendMessage(questionId, asks ? text : '', {
    ...questionAttachments({
      ...shownMedia,
      fileIds: [...fileIds].flatMap(([rowId, id]) => (id && !wasDeletedWhileSending(rowId) ? id : [])),
      references: named,
    }),
    ...(quoted && { quotedMessageId: quoted.id }),
    skipUserMessage: !asks || storedText !== undefined,
  })
  if (needsRecovery) rows.fail(textId)
  return { isTextLost: needsRecovery, attachmentIds: lostIds, messageIds: rows.failedIds }
}

/** Stores the text before any of the files, so that it isn't lost if the connection breaks during an upload. */
async function storeText(message: ComposedMessage, sessionId?: string) {
  const { text, quoted, references, images = [], files = [], directories = [] } = message
  try {
    return await storeUserText({
      content: text,
      sessionId,
      quotedMessageId: quoted?.id,
      references,
      attachmentsKey: attachmentsKey([...images, ...files, ...directories]),
    })
  } catch (failure) {
    appLogger.error('[AIChat] 附件批次文字消息入库失败', { error: failureText(failure) })
    return undefined
  }
}

async function sendMedia({ chat, rows, send, lostIds }: Batch, media: readonly AttachmentEntry[], rowId: string) {
  const uploads = await uploadBatchMedia(chat, media, (place, patch) =>
    rows.change(rowId, (row) => withMediaPatch(row, place, patch)),
  )
  if (wasDeletedWhileSending(rowId)) return undefined
  const uploaded = (kind: AttachmentEntry['kind']) =>
    uploads.flatMap(({ id }, at) => (id && media[at]!.kind === kind ? id : []))
  const imageFileIds = uploaded('image')
  const videoFileIds = uploaded('file')
  const mediaOrder = uploads.flatMap(({ id }) => id ?? [])
  let messageId: string | undefined
  try {
    if (!mediaOrder.length) throw new Error('Nothing was uploaded')
    const sent = { ...send, ...(imageFileIds.length && { imageFileIds }), mediaOrder }
    const arrived = media.map(pendingOf).filter((_, at) => uploads[at]!.id)
    const stored = await storeMessageOnce(
      (clientId) =>
        videoFileIds.length
          ? MessageApi.createVideo({ ...sent, clientId, videoFileIds })
          : MessageApi.createImage({ ...sent, clientId }),
      attachmentsKey(arrived),
    )
    await rows.store(rowId, stored)
    messageId = stored.id
  } catch (failure) {
    if (wasDeletedWhileSending(rowId)) return undefined
    appLogger.error('[AIChat] 媒体组消息发送失败', { error: failureText(failure) })
    rows.fail(rowId)
  }
  media.forEach((entry, at) => {
    if (!messageId || !uploads[at]!.id) lostIds.push(pendingOf(entry).id)
  })
  return { messageId, imageFileIds, videoFileIds }
}

/** Returns the file's id, or undefined if the upload has failed. */
async function sendDocument(
  { chat, rows, send, lostIds }: Batch,
  pending: PendingFile,
  rowId: string,
): Promise<string | undefined> {
  const { id, file } = pending
  let sentId: string | undefined
  if (wasDeletedWhileSending(rowId)) return undefined
  try {
    const record = await chat.uploadFile(file, {
      onProgress: (percent) => rows.change(rowId, (row) => ({ ...row, uploadProgress: Math.round(percent) })),
    })
    if (wasDeletedWhileSending(rowId)) return undefined
    sentId = record.id
    const create = (clientId: string) => MessageApi.createFile({ ...send, clientId, fileFileId: record.id })
    await rows.store(rowId, await storeMessageOnce(create, attachmentsKey([pending])))
  } catch (failure) {
    if (wasDeletedWhileSending(rowId)) return undefined
    appLogger.error('[AIChat] 附件批次文档上传失败', { error: failureText(failure) })
    rows.fail(rowId)
    lostIds.push(id)
  }
  return sentId
}

async function sendDirectory({ rows, send, lostIds }: Batch, folder: PendingDirectory, rowId: string): Promise<void> {
  if (wasDeletedWhileSending(rowId)) return
  try {
    const result = await uploadPendingDirectory(folder)
    if (!result) throw new Error('The folder was not uploaded')
    if (wasDeletedWhileSending(rowId)) return
    const create = (clientId: string) =>
      MessageApi.createDirectory({ ...send, clientId, folderId: result.rootFolderId })
    const created = await storeMessageOnce(create, attachmentsKey([folder]))
    const stored = { ...created, type: 'card', card: directoryCard(result) }
    await rows.store(rowId, stored)
  } catch (failure) {
    if (wasDeletedWhileSending(rowId)) return
    appLogger.error('[Chat] Failed to create directory message', { folder: folder.name, error: failureText(failure) })
    rows.fail(rowId)
    lostIds.push(folder.id)
  }
}
