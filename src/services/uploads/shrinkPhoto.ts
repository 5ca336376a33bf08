import { compressImage } from '@/core/upload/media/compressImage'
import { toCompressedImageFile } from '@/core/upload/media/toCompressedImageFile'

/** No photo is larger once it was made smaller. */
const MAX_BYTES = 5 * 1024 * 1024

/** Makes a photo small enough to send. A GIF would stand still afterwards: a small one goes as it is. */
export async function shrinkPhoto(photo: File): Promise<File> {
  if (photo.type === 'image/gif' && photo.size <= MAX_BYTES) return photo
  const { blob, mimeType } = await compressImage(photo)
  return toCompressedImageFile(photo.name, blob, mimeType)
}
