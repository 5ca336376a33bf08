import type { DriveItem } from '@/services/driveApi'

/** A drive item that is attached to a message. It is on the server already, so it isn't uploaded again. */
export interface ReferencedMedia {
  fileId: string
  type: DriveItem['category']
  url: string
  thumbnailUrl?: string
  filename: string
  mimeType: string
  size: number
  duration?: number
  /** A description of the content, written by the user or by the assistant. */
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

/** The fields that are sent to the server. URLs are left out because they expire. */
export const toReferencePayload = (references: readonly ReferencedMedia[]) =>
  references.map(({ fileId, type, filename, mimeType, size, duration }) => ({
    fileId,
    type,
    filename,
    mimeType,
    size,
    duration,
  }))

/** Adds the chosen items. An item that is already in the list keeps its position. */
export function mergeReferences(
  current: readonly ReferencedMedia[],
  chosen: readonly ReferencedMedia[],
): ReferencedMedia[] {
  const merged = new Map([...current, ...chosen].map((item) => [item.fileId, item]))
  return [...merged.values()]
}
