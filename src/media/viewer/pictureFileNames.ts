import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import type { PlainFile } from '@/media/private/vaultFiles'
import { mimeTypeOfName } from '@/media/saving/fileNames'

/** The extension becomes part of a file path, so only letters and digits are accepted. */
export const extensionOfUrl = (url: string): string =>
  /\.([a-z0-9]{1,5})$/i.exec(url.replace(/\?.*$/s, ''))?.[1] ?? 'jpg'

export function fileNameFromUrl(url = ''): string {
  const name = url.replace(/\?.*$/s, '').split('/').pop()!
  try {
    return decodeURIComponent(name)
  } catch {
    return name
  }
}

export const pickHttpUrl = (text: string | undefined): string | undefined =>
  /^https?:\/\//i.test(text?.trim() ?? '') ? text!.trim() : undefined

export function guessImageMimeType(name: string): string {
  const type = name.toLowerCase().endsWith('.avif') ? 'image/avif' : mimeTypeOfName(name)
  return type.startsWith('image/') ? type : 'image/jpeg'
}

/** The picture as a file that can move into the private space. */
export function plainFileOf(fileId: string, metadata: ImageViewerMetadata, shownUrl: string): PlainFile {
  const { size, shotAt, locationName, latitude, longitude, mimeType } = metadata
  const url = pickHttpUrl(metadata.sourceUrl) ?? pickHttpUrl(shownUrl)
  const filename = metadata.filename || fileNameFromUrl(url ?? shownUrl) || `photo_${Date.now()}.jpg`
  return {
    id: fileId,
    url,
    thumbnailUrl: url,
    filename,
    size,
    shotAt,
    locationName,
    latitude,
    longitude,
    mimeType: mimeType && mimeType !== 'image/*' ? mimeType : guessImageMimeType(filename),
    livePhotoVideoUrl: pickHttpUrl(metadata.livePhotoVideoUrl),
  }
}
