import type { ChatFile } from '@/chat/engine/types'
import type { UploadRecord } from '@/core/upload/uploadRequest'

/** Converts an uploaded file to the form that messages contain. */
export const toChatFile = (record: UploadRecord): ChatFile => {
  const { id, url, filename, size, mimeType, width, height, duration, thumbnailUrl } = record
  return {
    id,
    url,
    filename,
    size,
    mimeType,
    width: width ?? undefined,
    height: height ?? undefined,
    duration: duration ?? undefined,
    thumbnailUrl: typeof thumbnailUrl === 'string' ? thumbnailUrl : undefined,
  }
}
