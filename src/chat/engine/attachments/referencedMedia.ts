import type { DriveItem } from '@/services/driveApi'

/** An item of the drive that a message speaks of. It is there already and doesn't go up again. */
export interface ReferencedMedia {
  fileId: string
  type: DriveItem['category']
  url: string
  thumbnailUrl?: string
  filename: string
  mimeType: string
  size: number
  duration?: number
  /** What the assistant sees in it. */
  description?: string
}

export function toReferencedMedia(item: DriveItem): ReferencedMedia {
  const { id, category, url, thumbnailUrl, filename, mimeType, size, duration, aiDescription, description } = item
  return {
    fileId: id,
    type: category,
    url,
    thumbnailUrl,
    filename,
    mimeType,
    size,
    duration,
    description: description ?? aiDescription,
  }
}

/** How the server hears of it: addresses end, so they stay here. */
export const toReferencePayload = (references: readonly ReferencedMedia[]) =>
  references.map(({ fileId, type, filename, mimeType, size, duration }) => ({
    fileId,
    type,
    filename,
    mimeType,
    size,
    duration,
  }))

/** Adds what was chosen. An item that is there already keeps its place. */
export function mergeReferences(
  current: readonly ReferencedMedia[],
  chosen: readonly ReferencedMedia[],
): ReferencedMedia[] {
  const merged = new Map([...current, ...chosen].map((item) => [item.fileId, item]))
  return [...merged.values()]
}
