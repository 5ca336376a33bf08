/** One picture or video of a set that was sent together. */
export interface GalleryMedia {
  kind?: 'image' | 'video'
  type?: 'image' | 'video'
  id?: string
  url?: string
  thumbUrl?: string
  width?: number
  height?: number
  duration?: number
  livePhotoVideo?: { url?: string } | null
  uploading?: boolean
  /** Progress of the upload, from 0 to 100. */
  progress?: number
  uploadError?: boolean
  /** Only for videos. */
  aiDescription?: string
  aiSegments?: unknown
}

export const GALLERY_ROW_HEIGHT = 192

export const isVideoItem = ({ kind, type }: GalleryMedia): boolean => (kind ?? type) === 'video'

/**
 * The width at which the item keeps its proportions, within limits: narrow items stay wide enough to tap, and wide
 * videos leave room for other items.
 */
export function galleryItemWidth(item: GalleryMedia): number {
  const { width = 0, height = 0 } = item
  const natural = width > 0 && height > 0 ? Math.round((GALLERY_ROW_HEIGHT * width) / height) : 0
  if (isVideoItem(item)) return natural ? Math.min(320, Math.max(90, natural)) : 150
  return natural ? Math.max(40, natural) : 140
}
