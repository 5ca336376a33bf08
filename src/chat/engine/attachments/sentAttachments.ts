import type { PendingDirectory, PendingFile, PendingImage } from './pendingAttachments'
import type { ReferencedMedia } from './referencedMedia'

/** The attachments of a message. */
export interface SentAttachments {
  images: readonly PendingImage[]
  /** Videos and documents. */
  files: readonly PendingFile[]
  directories: readonly PendingDirectory[]
  references: readonly ReferencedMedia[]
}

export const attachmentIds = ({ images, files, directories, references }: SentAttachments): string[] => [
  ...[...images, ...files, ...directories].map(({ id }) => id),
  ...references.map(({ fileId }) => fileId),
]

export const attachmentNames = ({ images, files, directories, references }: SentAttachments): string[] => [
  ...images.map(({ file }) => file.name),
  ...[...files, ...directories].map(({ name }) => name),
  ...references.map(({ filename }) => filename),
]
