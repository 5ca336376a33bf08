import { fileExtension, fileKindStyle, mediaKindOf } from '@/media/files/fileKinds'
import type { DriveCategory, DriveItem } from '@/services/driveApi'
import type { JobArtifact } from '@/services/RemoteJobsApi'

/** Converts a file of a task to a drive item, for the drive's cards and actions. */
export const toDriveItem = (artifact: JobArtifact): DriveItem => {
  const { fileId: id, filename, mimeType = '', size = 0, url = '', thumbnailUrl, createdAt = '' } = artifact
  const category: DriveCategory = mediaKindOf(filename, mimeType) ?? 'file'
  const common = { id, filename, mimeType, size, url, createdAt, category }
  return thumbnailUrl ? { ...common, thumbnailUrl } : common
}

/** The URL of the picture to show: for images, and for videos with a thumbnail. */
export const pictureOfItem = ({ category, thumbnailUrl, url }: DriveItem): string | undefined =>
  category === 'image' ? thumbnailUrl || url : category === 'video' ? thumbnailUrl : undefined

const LABELS: Partial<Record<string, string>> = {
  image: '图片',
  video: '视频',
  audio: '音频',
  md: 'Markdown',
  markdown: 'Markdown',
}

/** A filename for choosing the icon. Archives that the app can't open get the icon of a zip file. */
export const nameForLook = ({ filename }: DriveItem): string =>
  ['rar', '7z', 'tar', 'gz'].includes(fileExtension(filename)) ? 'archive.zip' : filename

/** The label for a file's kind: from its category if that is specific, otherwise from its name. */
export const kindOfItem = (item: DriveItem): string =>
  LABELS[item.category] ?? LABELS[fileExtension(item.filename)] ?? fileKindStyle(nameForLook(item)).label
