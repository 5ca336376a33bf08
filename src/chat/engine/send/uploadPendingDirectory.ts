import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { driveApi } from '@/services/driveApi'
import { releaseNativeDirectoryTree } from '@/services/uploads/folders/nativeFolders'
import {
  formatFailureSummary,
  uploadDirectoryTree,
  type DirectoryUploadResult,
} from '@/services/uploads/folders/uploadDirectoryTree'
import type { PendingDirectory } from '../attachments/pendingAttachments'

/** Results of finished uploads. If only the message about a folder has failed, the folder isn't uploaded again. */
const uploaded = new WeakMap<PendingDirectory['tree'], DirectoryUploadResult>()

/** Uploads a folder to the drive and tells the user which files are missing. Returns null if the upload has failed. */
export async function uploadPendingDirectory({ name, tree }: PendingDirectory): Promise<DirectoryUploadResult | null> {
  const known = uploaded.get(tree)
  if (known) return known
  const folder = `文件夹「${name}」`
  const id = toast.loading(`正在上传${folder}`)
  try {
    const result = await uploadDirectoryTree(tree, {
      onProgress: ({ done, total }) => toast.loading(`正在上传${folder} ${done}/${total}`, { id }),
    })
    const missing = formatFailureSummary(result)
    if (result.fileCount && result.failedFiles.length === result.fileCount) {
      // All files have failed. Delete the empty folder, or the next attempt would create a second one.
      await driveApi.deleteFolder(result.rootFolderId).catch(() => undefined)
      throw new Error(missing)
    }
    if (missing) toast.warning(`${folder}没有全部上传`, { id, description: missing, duration: Infinity })
    else toast.success(`${folder}已上传到网盘`, { id })
    void releaseNativeDirectoryTree(tree)
    recordsChanged('drive')
    uploaded.set(tree, result)
    return result
  } catch (failure) {
    appLogger.error('[Chat] Failed to upload pending directory', { folder: name, error: failureText(failure) })
    toast.error(`${folder}上传失败`, { id })
    return null
  }
}
