import { toast } from 'sonner'
import type { ReferencedMedia } from '@/chat/engine/attachments/referencedMedia'
import type { ComposedMessage } from '@/chat/engine/Conversation'
import { storeMessageOnce } from '@/chat/engine/send/storeMessageOnce'
import { uploadPendingDirectory } from '@/chat/engine/send/uploadPendingDirectory'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import type { UploadRecord } from '@/core/upload/uploadRequest'
import { isVideoFile } from '@/media/files/isVideoFile'
import { MessageApi } from '@/services/MessageApi'
import type { DirectoryUploadResult } from '@/services/uploads/folders/uploadDirectoryTree'
import type { MediaUploads } from '@/services/uploads/mediaUploads'

type Uploads = Pick<MediaUploads, 'uploadLivePhotoOrImage' | 'uploadVideo' | 'uploadFile'>

export interface UploadedAttachments {
  images: UploadRecord[]
  videos: UploadRecord[]
  documents: UploadRecord[]
  directories: DirectoryUploadResult[]
  /** Ids of the attachments that couldn't be uploaded. They stay in the composer. */
  failedIds: string[]
}

export const NO_UPLOADS: UploadedAttachments = { images: [], videos: [], documents: [], directories: [], failedIds: [] }

export const countUploaded = ({ images, videos, documents, directories }: UploadedAttachments): number =>
  images.length + videos.length + documents.length + directories.length

/**
 * Uploads the attachments one after the other, so that they keep their order. If one fails, a toast says so and the
 * others continue.
 */
export async function uploadTurnAttachments(
  uploads: Uploads,
  { images = [], files = [], directories = [], onProgress: report }: Partial<ComposedMessage>,
): Promise<UploadedAttachments> {
  const uploaded: UploadedAttachments = { images: [], videos: [], documents: [], directories: [], failedIds: [] }
  const attempt = async (id: string, what: string, upload: () => Promise<unknown>) => {
    try {
      await upload()
    } catch (failure) {
      appLogger.error('[Chat] Failed to upload pending attachment', { error: failureText(failure) })
      const reason = messageOf(failure, '')
      toast.error(`${what}发送失败${reason ? `：${reason}` : '，请重试'}`)
      uploaded.failedIds.push(id)
    }
  }
  for (const { id, file, videoFile, exif } of images)
    await attempt(id, '图片', async () => {
      report?.(id)
      uploaded.images.push((await uploads.uploadLivePhotoOrImage(file, { videoFile, exif })).image)
    })
  for (const { id, file } of files)
    await attempt(id, '附件', async () => {
      const onProgress = (percent: number) => report?.(id, Math.round(percent))
      if (isVideoFile(file)) uploaded.videos.push(await uploads.uploadVideo(file, { onProgress }))
      else uploaded.documents.push(await uploads.uploadFile(file, { onProgress }))
    })
  for (const directory of directories) {
    const result = await uploadPendingDirectory(directory)
    if (result) uploaded.directories.push(result)
    else uploaded.failedIds.push(directory.id)
  }
  return uploaded
}

interface MessagesPlace {
  sessionId?: string
  /** Identifies the attachments. They aren't stored twice if they are sent again after a lost response. */
  filesKey: string
  onStored?: ComposedMessage['onStored']
}

/** Adds the uploaded files to the conversation as messages. If that fails for a file, the task still receives it. */
export async function createAttachmentMessages(
  { images, videos, documents, directories }: UploadedAttachments,
  { sessionId, filesKey, onStored }: MessagesPlace,
): Promise<void> {
  const make = (create: (body: object) => Promise<{ id: string }>, attached: object) => (clientId: string) =>
    create({ source: 'chat', sessionId, content: '', ...attached, clientId })
  const messages = [
    ...(images.length ? [make(MessageApi.createImage, { imageFileIds: images.map(({ id }) => id) })] : []),
    ...videos.map(({ id }) => make(MessageApi.createVideo, { videoFileId: id })),
    ...documents.map(({ id }) => make(MessageApi.createFile, { fileFileId: id })),
    ...directories.map(({ rootFolderId }) => make(MessageApi.createDirectory, { folderId: rootFolderId })),
  ]
  for (const [at, create] of messages.entries())
    try {
      const { id } = await storeMessageOnce(create, [sessionId, filesKey, at].join())
      await onStored?.(id)
    } catch (failure) {
      appLogger.error('[Chat] Failed to create attachment message', { error: failureText(failure) })
    }
}

/** How a file is described to a cloud task. */
export interface TaskAttachment {
  fileId: string
  type: 'image' | 'video' | 'file'
  name: string
  mimeType: string
}

export function describeAttachments(
  { images, videos, documents }: UploadedAttachments,
  references: readonly ReferencedMedia[] = [],
): TaskAttachment[] {
  const describe =
    (type: TaskAttachment['type'], otherwise: string) =>
    ({ id, filename = type, mimeType = otherwise }: UploadRecord): TaskAttachment => ({
      fileId: id,
      type,
      name: filename,
      mimeType,
    })
  return [
    ...images.map(describe('image', 'image/jpeg')),
    ...videos.map(describe('video', 'video/mp4')),
    ...documents.map(describe('file', 'application/octet-stream')),
    ...references.map(({ fileId, type, filename, mimeType }) => ({
      fileId,
      type: type === 'image' || type === 'video' ? type : ('file' as const),
      name: filename,
      mimeType,
    })),
  ]
}
