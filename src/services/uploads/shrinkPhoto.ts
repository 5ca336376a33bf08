import { compressImage, decodeImage } from '@/core/upload/media/compressImage'
import { isAnimated } from '@/core/upload/media/isAnimated'
import { toCompressedImageFile } from '@/core/upload/media/toCompressedImageFile'

export interface SmallPhoto {
  file: File
  width: number
  height: number
}

/** Compresses a photo for the upload. Animated images stay unchanged. */
export async function shrinkPhoto(photo: File): Promise<SmallPhoto> {
  if (await isAnimated(photo)) {
    const { naturalWidth: width, naturalHeight: height } = await decodeImage(photo)
    return { file: photo, width, height }
  }
  const { blob, mimeType, width, height } = await compressImage(photo)
  return { file: toCompressedImageFile(photo.name, blob, mimeType), width, height }
}
