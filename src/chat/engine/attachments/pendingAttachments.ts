import { canHoldScript } from '@/core/device/createSafeObjectUrl'
import { generateUuid } from '@/core/storage/generateUuid'
import type { ExifMetadata } from '@/core/upload/media/extractExifMetadata'
import type { PickedImage } from '@/media/picker/PickedImage'
import {
  summarizeDirectoryTree,
  type DirectorySummary,
  type DirectoryTree,
} from '@/services/uploads/folders/DirectoryTree'
import { attachmentKind } from './attachmentKinds'

interface Pending {
  id: string
  file: File
  /** Sort key. Images and files are sorted together. */
  order?: number
}

/** An image in the composer that has not been sent yet. */
export interface PendingImage extends Pending {
  /** Object URL of the preview. The code that replaces it with the uploaded image must revoke it. */
  url: string
  /** The video part of a live photo. */
  videoFile?: File
  exif?: ExifMetadata
}

/** A video or document in the composer that has not been sent yet. */
export interface PendingFile extends Pending {
  name: string
  size: number
  /** Only for videos. */
  previewUrl?: string
}

/** A folder in the composer that has not been sent yet. It will be uploaded to the drive. */
export interface PendingDirectory extends DirectorySummary {
  id: string
  name: string
  tree: DirectoryTree
}

export type AttachmentEntry = { order: number } & (
  | { kind: 'image'; image: PendingImage }
  | { kind: 'file'; file: PendingFile }
)

let made = 0

/** Returns a sort key that is larger than all earlier ones, even within the same millisecond. */
export const nextAttachmentOrder = (): number => 1000 * Date.now() + made++

const newId = (prefix: string): string => `${prefix}-${Date.now()}-${generateUuid().slice(0, 8)}`

/** Returns an empty URL for SVG files, because they may contain scripts. `useChatAttachments` creates a safe one. */
export const pictureUrl = (picture: File): string => (canHoldScript(picture) ? '' : URL.createObjectURL(picture))

export const toPendingImage = (image: Pick<PickedImage, 'file'> & Partial<PickedImage>): PendingImage => ({
  ...image,
  id: newId('pending'),
  url: pictureUrl(image.file),
  order: nextAttachmentOrder(),
})

export const toPendingDirectory = (tree: DirectoryTree): PendingDirectory => ({
  ...summarizeDirectoryTree(tree),
  id: newId('pending-dir'),
  name: tree.name,
  tree,
})

export const toPendingFile = (file: File): PendingFile => ({
  id: newId('pending-file'),
  name: file.name,
  size: file.size,
  file,
  order: nextAttachmentOrder(),
  ...(attachmentKind(file) === 'video' && { previewUrl: createPreviewUrl(file) }),
})

/** Returns undefined if the web view can't create an object URL. The file is then shown without a preview. */
export function createPreviewUrl(file: File): string | undefined {
  try {
    return URL.createObjectURL(file)
  } catch {
    return undefined
  }
}

export function releasePreviews(pending: readonly (Partial<PendingImage> | PendingFile)[]): void {
  for (const item of pending) {
    const url = 'previewUrl' in item ? item.previewUrl : (item as Partial<PendingImage>).url
    if (url) URL.revokeObjectURL(url)
  }
}

/** Merges images and files into one list, in the order that the user has chosen. */
export function mergeAttachmentEntries(
  images: readonly PendingImage[],
  files: readonly PendingFile[],
): AttachmentEntry[] {
  const isOrdered = [...images, ...files].some(({ order }) => order !== undefined)
  const placeOf = (order: number | undefined, place: number) => (isOrdered ? (order ?? place) : place)
  return [
    ...images.map((image, at) => ({ kind: 'image' as const, image, order: placeOf(image.order, at) })),
    ...files.map((file, at) => ({ kind: 'file' as const, file, order: placeOf(file.order, images.length + at) })),
  ].sort((a, b) => a.order - b.order)
}

/** Sorts both lists in the order of `ids`. Returns null if an image or a file is missing in `ids`. */
export function reorderAttachmentEntries(
  images: readonly PendingImage[],
  files: readonly PendingFile[],
  ids: readonly string[],
): { images: PendingImage[]; files: PendingFile[] } | null {
  const arrange = <Item extends Pending>(items: readonly Item[]): Item[] =>
    ids.flatMap((id, place) => {
      const item = items.find((candidate) => candidate.id === id)
      return item ? [{ ...item, order: first + place }] : []
    })
  const first = nextAttachmentOrder()
  made += ids.length
  const arranged = { images: arrange(images), files: arrange(files) }
  const isWhole = arranged.images.length === images.length && arranged.files.length === files.length
  return isWhole ? arranged : null
}
