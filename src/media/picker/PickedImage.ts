import { extractExifMetadata, type ExifMetadata } from '@/core/upload/media/extractExifMetadata'
import { extractMotionPhotoVideo } from '@/core/upload/media/extractMotionPhotoVideo'

/** A picture, or where the screen takes them a video, that the user took or chose. */
export interface PickedImage {
  file: File
  /** What moves in a motion photo; `file` stays as it was picked. */
  videoFile?: File
  exif: ExifMetadata
}

/** Reads what a photo says about itself. `takenAt` counts for one that doesn't tell its time. */
export async function readPickedImage(file: File, takenAt: Date): Promise<PickedImage> {
  if (file.type.startsWith('video/')) return { file, exif: { shotAt: takenAt } }
  const [exif, videoFile] = await Promise.all([extractExifMetadata(file), extractMotionPhotoVideo(file)])
  return { file, ...(videoFile && { videoFile }), exif: { ...exif, shotAt: exif.shotAt ?? takenAt } }
}
