import { compressImage, decodeImage } from '@/core/upload/media/compressImage'
import { isAnimated } from '@/core/upload/media/isAnimated'
import { toCompressedImageFile } from '@/core/upload/media/toCompressedImageFile'

export interface SmallPhoto {
  file: File
  width: number
  height: number
}

/** Makes a photo small enough to send. One that moves goes as it is. */
export async function shrinkPhoto(photo: File): Promise<SmallPhoto> {
  if (await isAnimated(photo)) {
    const { naturalWidth: width, naturalHeight: height } = await decodeImage(photo)
    return { file: photo, width, height }
  }
  const { blob, mimeType, width, height } = await compressImage(photo)
  return { file: toCompressedImageFile(photo.name, blob, mimeType), width, height }
}
