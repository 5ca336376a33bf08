import { extractExifMetadata, type ExifMetadata } from '@/core/upload/media/extractExifMetadata'
import { extractMotionPhotoVideo } from '@/core/upload/media/extractMotionPhotoVideo'

/** A picture that the user took or chose. With `acceptVideo` it can also be a video. */
export interface PickedImage {
  file: File
  /** The video of a motion photo, as a separate file. `file` still contains the whole motion photo. */
  videoFile?: File
  exif: ExifMetadata
}

/** Reads a photo's metadata. `takenAt` is used if the photo doesn't contain a time. */
export async function readPickedImage(file: File, takenAt: Date): Promise<PickedImage> {
  if (file.type.startsWith('video/')) return { file, exif: { shotAt: takenAt } }
  const [exif, videoFile] = await Promise.all([extractExifMetadata(file), extractMotionPhotoVideo(file)])
  return { file, ...(videoFile && { videoFile }), exif: { ...exif, shotAt: exif.shotAt ?? takenAt } }
}
