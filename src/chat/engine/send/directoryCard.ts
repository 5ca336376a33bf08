import type { DirectoryUploadResult } from '@/services/uploads/folders/uploadDirectoryTree'
import type { ChatCardData } from '../cards/types'

/** A folder as it stands in the drive. */
export const directoryCard = ({
  rootFolderId: id,
  rootName: name,
  fileCount,
  folderCount,
  failedFiles,
  totalSize,
}: DirectoryUploadResult): ChatCardData => ({
  type: 'directory',
  id,
  name,
  fileCount: fileCount - failedFiles.length,
  // The top folder doesn't count itself.
  folderCount: folderCount - 1,
  totalSize,
})
