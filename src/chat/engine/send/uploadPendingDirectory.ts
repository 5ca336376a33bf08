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

/** Only the message about it failed: sent again, the folder stays the one that lies in the drive. */
const uploaded = new WeakMap<PendingDirectory['tree'], DirectoryUploadResult>()

/** Brings a folder into the drive and says what of it is missing there; null when it never arrived. */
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
      // An empty folder would pass for the whole, and stand beside the one of the next attempt.
      await driveApi.deleteFolder(result.rootFolderId).catch(() => undefined)
      throw new Error(missing)
    }
    if (missing) toast.warning(`${folder}没有全部上传`, { id, description: missing, duration: Infinity })
    else toast.success(`${folder}已上传到网盘`, { id })
    void releaseNativeDirectoryTree(tree)
    recordsChanged('drive', 'album')
    uploaded.set(tree, result)
    return result
  } catch (failure) {
    appLogger.error('[Chat] Failed to upload pending directory', { folder: name, error: failureText(failure) })
    toast.error(`${folder}上传失败`, { id })
    return null
  }
}
