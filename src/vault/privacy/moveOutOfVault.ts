import { toast } from 'sonner'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { clearMediaCacheBansForUrls } from '@/localdata/files/mediaCacheBans'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { announcePrivacyChange } from '@/media/private/privacyChanges'
import { releaseDriveItemPurge } from '@/services/driveCache'
import { UploadApi } from '@/services/UploadApi'
import { VaultApi } from '../api/VaultApi'
import type { VaultFile } from '../api/VaultFile'
import { VaultMediaService } from '../files/VaultMediaService'
import { retryUntilResponse } from '../transfer/retryUntilResponse'
import { enqueueVaultTransfers, type VaultTransferJob } from '../transfer/vaultTransferQueue'

/** Called when a file is in the drive again. Shows it in open lists and messages, and lets this device cache it. */
async function restoreInDrive({ id, livePhotoVideo }: VaultFile): Promise<void> {
  VaultMediaService.forget([id])
  releaseDriveItemPurge(id)
  const ids = livePhotoVideo ? [id, livePhotoVideo.id] : [id]
  const urls = await Promise.allSettled(ids.map((each) => UploadApi.getFileUrl(each)))
  clearMediaCacheBansForUrls(urls.flatMap((answer) => (answer.status === 'fulfilled' ? [answer.value.url] : [])))
  announcePrivacyChange({ fileIds: [id], privacy: false })
  recordsChanged('drive', 'album', 'diaries')
}

/**
 * A file that isn't encrypted yet is moved out at once. Otherwise returns a job that decrypts the file in the
 * background.
 */
async function takeOut(file: VaultFile): Promise<VaultTransferJob | undefined> {
  // Offline, the transfer would fail, but the file would already be removed from the list. Without a connection, the
  // list couldn't be loaded again.
  if (!networkStatusMonitor.canRequest()) throw new Error('网络不可用')
  // Both files of a live photo are checked, because it is possible that only the picture or only the video is
  // encrypted.
  if (!file.encVersion && !file.livePhotoVideo?.encVersion) {
    await retryUntilResponse(() => VaultApi.toggleVaultFile(file.id, false))
    await restoreInDrive(file)
    return undefined
  }
  if (file.encVersion && !file.encFileKey) throw new Error('缺少文件密钥，请重新加载隐私空间')
  return { kind: 'release', file, onDone: () => void restoreInDrive(file) }
}

/**
 * Moves files out of the private space, which must be unlocked. Returns the ids of the files that were moved or will be
 * moved in the background.
 */
export async function moveOutOfVault(fileIds: readonly string[]): Promise<string[]> {
  const files = fileIds.flatMap((id) => VaultMediaService.find(id) ?? [])
  const results = await Promise.allSettled(files.map(takeOut))
  const outcomes = results.flatMap((result) => (result.status === 'fulfilled' ? [result.value] : []))
  const failures = results.flatMap((result) => (result.status === 'rejected' ? [result.reason as unknown] : []))
  for (const failure of failures) appLogger.error('[PrivacyVault] 隐私状态变更失败', { error: failureText(failure) })
  const [total, moved] = [fileIds.length, outcomes.length]
  const jobs = outcomes.filter((job) => !!job)
  const isDeferred = jobs.length > 0
  // Adds all files in one call, so that the progress bar counts all of them from the start.
  enqueueVaultTransfers(jobs)
  if (!moved) toast.error(total === 1 ? messageOf(failures[0], '取消失败，请重试') : '取消隐私失败，请重试')
  else if (moved < total) toast.success(`已处理 ${moved} 项，${total - moved} 项失败`)
  else if (total > 1)
    toast.success(isDeferred ? `正在移出 ${total} 项，完成后可在网盘查看` : `已取消 ${total} 项的隐私`)
  else toast.success(isDeferred ? '正在移出隐私空间，完成后可在网盘查看' : '已取消隐私，可在网盘中查看')
  return files.filter((_, at) => results[at]!.status === 'fulfilled').map(({ id }) => id)
}
