import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { withCorsParam } from '@/core/platform/corsMedia'
import { db, filesOfUpload } from '@/localdata/db'
import { forgetMediaCache, purgeByFileId, purgeMediaCacheForUrls } from '@/localdata/files/mediaPurge'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import { dropPreviews } from '@/previews/loading/previewCache'
import { forgetDriveItems, purgeDriveItemCache } from '@/services/driveCache'
import { deleteHomeSnapshot } from '@/shell/launch/homeSnapshot'
import { deleteCachedPictures } from './cachedPictures'
import { scrubMessageSnapshots } from './scrubMessageSnapshots'
import { scrubQueryCache } from './scrubQueryCache'
import { privacyChangeOf, type TracedFile } from './traceFiles'

/**
 * The upload queue keeps photos and recordings on the device until their jotting is saved on the server. This deletes
 * the private ones at once.
 */
async function forgetUploaded(fileIds: readonly string[]): Promise<void> {
  for (const task of await db.mediaUploads.toArray()) {
    const isPrivate = (_: string[], at: number) => fileIds.includes(task.uploadedIds?.[at] ?? '')
    await db.fileCache.bulkDelete(filesOfUpload(task).filter(isPrivate).flat())
  }
}

/**
 * Deletes all unencrypted copies of the files from this device, and prevents new copies. Set `mayComeBack` if another
 * device has made the files private: new copies then stay allowed, because this device won't be told when the files are
 * public again. A step that fails is logged and doesn't stop the others. Returns false if one has failed.
 */
export async function purgePlaintextCaches(
  files: readonly TracedFile[],
  { mayComeBack = false } = {},
): Promise<boolean> {
  const urls = files.flatMap((file) => file.urls)
  const change = privacyChangeOf(files)
  const { fileIds } = change
  const steps: (() => unknown)[] = [
    deleteHomeSnapshot,
    () => (mayComeBack ? urls.forEach(forgetMediaCache) : purgeMediaCacheForUrls(urls)),
    () => Promise.all(fileIds.map(purgeByFileId)),
    () => deleteCachedPictures(fileIds),
    () => (mayComeBack ? forgetDriveItems(fileIds) : Promise.all(files.map(({ id }) => purgeDriveItemCache(id)))),
    () => dropPreviews(fileIds),
    () => forgetUploaded(fileIds),
    () => scrubMessageSnapshots(change),
    () => scrubQueryCache(change),
    // Forwarded conversations and search results don't contain the ids of files. So all of them are deleted.
    () => invalidateLocalFirst(['wechat-records', 'search']),
  ]
  let isDone = true
  for (const step of steps)
    try {
      await step()
    } catch (failure) {
      isDone = false
      appLogger.warn('[PrivacyPurge] 清理本机明文缓存失败（忽略）', { error: failureText(failure) })
    }
  return isDone
}

/**
 * The browser's own cache would serve the file for up to a day. Requesting the URL again removes it from there, because
 * the server refuses it now.
 */
export async function forgetInBrowser(files: readonly TracedFile[]): Promise<void> {
  // The app loads some pictures with an extra parameter in the URL. The browser caches them separately.
  const urls = files.flatMap((file) => file.urls).flatMap((url) => [url, withCorsParam(url) ?? url])
  await Promise.allSettled([...new Set(urls)].map((url) => fetch(url, { cache: 'reload' })))
}
