import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { summarizeDirectoryTree } from '@/services/uploads/folders/DirectoryTree'
import type { DroppedItems } from '@/services/uploads/folders/readDroppedItems'
import {
  describeUploadFailure,
  FolderDeleted,
  formatFailureSummary,
  folderDeletedFailure,
  uploadDirectoryTree,
  uploadInto,
  type DirectoryUploadResult,
} from '@/services/uploads/folders/uploadDirectoryTree'
import type { MediaUploads } from '@/services/uploads/mediaUploads'
import { showMissingFiles, whileUploading } from './driveUploads'

interface Tally extends Pick<DirectoryUploadResult, 'failedFiles' | 'skippedFolders' | 'folderCount'> {
  arrived: number
}

/** Uploads dropped or pasted items one by one. A single toast shows the progress and finally a summary. */
export const uploadDropped = (dropped: DroppedItems, folderId: string | null, folderName: string): Promise<void> =>
  whileUploading(async (uploads) => {
    const id = toast.loading(`正在上传到「${folderName}」`)
    const tally = await sendAll(dropped, { folderId, folderName }, uploads, (text) => toast.loading(text, { id }))
    const { arrived, folderCount } = tally
    const missing = formatFailureSummary(tally)
    const folders = folderCount > 0 ? `，新建 ${folderCount} 个文件夹` : ''
    if (arrived && missing) showMissingFiles(id, arrived, missing)
    else if (arrived) toast.success(`已上传 ${arrived} 个文件${folders}`, { id })
    else if (missing) toast.error('上传失败', { id, description: missing, duration: Infinity })
    else toast.success('已新建文件夹', { id })
  })

async function sendAll(
  { directories, files, unsupportedFolder }: DroppedItems,
  { folderId, folderName }: { folderId: string | null; folderName: string },
  uploads: MediaUploads,
  tell: (text: string) => void,
): Promise<Tally> {
  const sizes = directories.map((tree) => summarizeDirectoryTree(tree).fileCount)
  const total = sizes.reduce((sum, size) => sum + size, files.length)
  const tally: Tally = {
    arrived: 0,
    folderCount: 0,
    failedFiles: [],
    skippedFolders: unsupportedFolder ? ['文件夹'] : [],
  }
  let done = 0
  const report = (current: string, more = 0) => tell(`正在上传 ${done + more}/${total}：${current}`)
  for (const [at, tree] of directories.entries()) {
    try {
      const result = await uploadDirectoryTree(tree, {
        parentFolderId: folderId,
        uploads,
        onProgress: (progress) => report(progress.currentName, progress.done),
      })
      tally.arrived += result.fileCount - result.failedFiles.length
      tally.folderCount += result.folderCount
      tally.failedFiles.push(...result.failedFiles)
      tally.skippedFolders.push(...result.skippedFolders)
    } catch (failure) {
      appLogger.error('[Drive] 拖拽上传：目录上传失败', { folder: tree.name, error: failureText(failure) })
      tally.failedFiles.push({ name: `${tree.name}/`, reason: '文件夹创建失败' })
    }
    done += sizes[at]!
  }
  for (const [at, file] of files.entries()) {
    report(file.name)
    try {
      await uploadInto(folderId, file, uploads)
      tally.arrived += 1
    } catch (failure) {
      if (failure instanceof FolderDeleted) {
        tally.failedFiles.push(...files.slice(at).map(({ name }) => folderDeletedFailure(folderName, name)))
        break
      }
      const { name, size } = file
      appLogger.error('[Drive] 拖拽上传：单个文件失败', { file: name, fileSize: size, error: failureText(failure) })
      tally.failedFiles.push({ name, reason: describeUploadFailure(failure, file) })
    }
    done += 1
  }
  return tally
}
