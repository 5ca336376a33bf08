import { canHoldScript } from '@/core/device/addressOfBytes'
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
  /** Its place among pictures and files together. */
  order?: number
}

/** A picture that waits in the composer. */
export interface PendingImage extends Pending {
  /** Shows it until it has been uploaded; the code that replaces it then releases this address. */
  url: string
  /** What moves in a live photo. */
  videoFile?: File
  exif?: ExifMetadata
}

/** A video or document that waits in the composer. */
export interface PendingFile extends Pending {
  name: string
  size: number
  /** Films only. */
  previewUrl?: string
}

/** A folder that waits in the composer; it goes into the drive. */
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

/** Keys made later are larger, also within one millisecond. */
export const nextAttachmentOrder = (): number => 1000 * Date.now() + made++

const newId = (prefix: string): string => `${prefix}-${Date.now()}-${generateUuid().slice(0, 8)}`

/** None yet for a drawing: `useChatAttachments` gives it one. */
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

/** Some web views refuse: the file then goes without a preview. */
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

/** Pictures and files in the order that the user gave them. */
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

/** Both lists in a new common order; null when the ids do not name all of them. */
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
