import { fileExtension, fileKindStyle, mediaKindOf } from '@/media/files/fileKinds'
import type { DriveCategory, DriveItem } from '@/services/driveApi'
import type { JobArtifact } from '@/services/RemoteJobsApi'

/** The drive's cards and actions take them as their own. */
export const toDriveItem = (artifact: JobArtifact): DriveItem => {
  const { fileId: id, filename, mimeType = '', size = 0, url = '', thumbnailUrl, createdAt = '' } = artifact
  const category: DriveCategory = mediaKindOf(filename, mimeType) ?? 'file'
  const common = { id, filename, mimeType, size, url, createdAt, category }
  return thumbnailUrl ? { ...common, thumbnailUrl } : common
}

/** A video without a cover has no picture, and no other file has one. */
export const pictureOfItem = ({ category, thumbnailUrl, url }: DriveItem): string | undefined =>
  category === 'image' ? thumbnailUrl || url : category === 'video' ? thumbnailUrl : undefined

const LABELS: Partial<Record<string, string>> = {
  image: '图片',
  video: '视频',
  audio: '音频',
  md: 'Markdown',
  markdown: 'Markdown',
}

/** Archives that the app can't open look like the one that it can. */
export const nameForLook = ({ filename }: DriveItem): string =>
  ['rar', '7z', 'tar', 'gz'].includes(fileExtension(filename)) ? 'archive.zip' : filename

/** What kind of file it is: by its type where that says it, else by its name. */
export const kindOfItem = (item: DriveItem): string =>
  LABELS[item.category] ?? LABELS[fileExtension(item.filename)] ?? fileKindStyle(nameForLook(item)).label
