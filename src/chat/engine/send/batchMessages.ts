import type { AttachmentEntry, PendingDirectory, PendingFile } from '../attachments/pendingAttachments'
import type { SendingMessage, SentMediaItem } from '../attachments/sendingMedia'
import type { ComposedMessage } from '../Conversation'
import { outgoingMessage } from '../messages/outgoingMessage'
import type { ChatMessage, ChatReference } from '../types'

/** These functions create the local messages that are shown in the list while the parts of a turn are being sent. */
export const outgoingText = (id: string, { text, quoted, references }: ComposedMessage): ChatMessage => ({
  ...outgoingMessage(id),
  type: 'text',
  content: text,
  ...(quoted && { quotedMessage: quoted, quotedMessageId: quoted.id }),
  ...(references?.length && { references: references as unknown as ChatReference[] }),
})

export const outgoingDocument = (id: string, { id: pendingId, name }: PendingFile): SendingMessage => ({
  ...outgoingMessage(id),
  pendingIds: [pendingId],
  type: 'file',
  content: name,
  fileFileId: '',
  uploadProgress: 0,
})

export const outgoingDirectory = (id: string, folder: PendingDirectory): ChatMessage => {
  const { name, fileCount, folderCount, totalSize } = folder
  return {
    ...outgoingMessage(id),
    type: 'card',
    card: { type: 'directory', id, name, fileCount, folderCount, totalSize },
  }
}

export const pendingOf = (entry: AttachmentEntry) => (entry.kind === 'image' ? entry.image : entry.file)

/** Creates one message with all images and videos, in the order that the user has chosen. */
export function outgoingMedia(id: string, media: readonly AttachmentEntry[]): SendingMessage {
  const urls = media.map((entry) => (entry.kind === 'image' ? entry.image.url : (entry.file.previewUrl ?? '')))
  const message = { ...outgoingMessage(id), pendingIds: media.map((entry) => pendingOf(entry).id), content: '' }
  if (media.every(({ kind }) => kind === 'image'))
    return { ...message, type: 'image', imageUrl: urls[0], imageUrls: urls, uploadedCount: 0 }
  const mediaItems = media.map((entry, at): SentMediaItem => ({
    kind: entry.kind === 'image' ? 'image' : 'video',
    id: `local-${pendingOf(entry).id}`,
    url: urls[at],
    uploading: true,
  }))
  return { ...message, type: 'video', videoFileId: '', mediaItems }
}

/** Updates one image or video of a message during its upload. */
export function withMediaPatch(message: SendingMessage, place: number, patch: SentMediaItem): SendingMessage {
  const { mediaItems, imageUrls, uploadedCount = 0 } = message
  if (mediaItems)
    return { ...message, mediaItems: mediaItems.map((item, at) => (at === place ? { ...item, ...patch } : item)) }
  if (!patch.url) return message
  const urls = imageUrls?.map((shown, at) => (at === place ? patch.url! : shown))
  return { ...message, imageUrl: urls?.[0], imageUrls: urls, uploadedCount: uploadedCount + 1 }
}
