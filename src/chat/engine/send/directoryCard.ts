import type { DirectoryUploadResult } from '@/services/uploads/folders/uploadDirectoryTree'
import type { ChatCardData } from '../cards/types'

/** Creates the card of an uploaded folder. */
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
  // The result also counts the uploaded folder itself, so subtract it.
  folderCount: folderCount - 1,
  totalSize,
})
