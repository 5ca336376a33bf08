import { compressImage, decodeImage } from '@/core/upload/media/compressImage'
import { toCompressedImageFile } from '@/core/upload/media/toCompressedImageFile'

export interface SmallPhoto {
  file: File
  width: number
  height: number
}

/** Makes a photo small enough to send. A GIF would stand still afterwards, and goes as it is. */
export async function shrinkPhoto(photo: File): Promise<SmallPhoto> {
  if (photo.type === 'image/gif') {
    const { naturalWidth: width, naturalHeight: height } = await decodeImage(photo)
    return { file: photo, width, height }
  }
  const { blob, mimeType, width, height } = await compressImage(photo)
  return { file: toCompressedImageFile(photo.name, blob, mimeType), width, height }
}
