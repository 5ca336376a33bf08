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

/** Uploaded files stay in the cache until their message is saved. This removes them earlier. */
async function forgetUploaded(fileIds: readonly string[]): Promise<void> {
  for (const task of await db.mediaUploads.toArray()) {
    const isPrivate = (_: string[], at: number) => fileIds.includes(task.uploadedIds?.[at] ?? '')
    await db.fileCache.bulkDelete(filesOfUpload(task).filter(isPrivate).flat())
  }
}

/**
 * Removes every readable copy of the files from this device, and prevents new ones. `mayComeBack` allows new copies. It
 * is for files that another device has moved: this device isn't told when they become public again, and could never
 * cache them. A step that fails is logged and doesn't stop the others.
 */
export async function purgePlaintextCaches(files: readonly TracedFile[], { mayComeBack = false } = {}): Promise<void> {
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
    // These caches are deleted completely, because they don't contain the file's id: forwarded conversations have their
    // own ids, and search results those of messages.
    () => invalidateLocalFirst(['wechat-records', 'search']),
  ]
  for (const step of steps)
    try {
      await step()
    } catch (failure) {
      appLogger.warn('[PrivacyPurge] 清理本机明文缓存失败（忽略）', { error: failureText(failure) })
    }
}

/**
 * The browser's own cache would serve the file for up to a day. Requesting the URL again removes it from there, because
 * the server refuses it now.
 */
export async function forgetInBrowser(files: readonly TracedFile[]): Promise<void> {
  // Pictures whose pixels are read by the app are loaded under a URL with an extra parameter, so that one is requested
  // too.
  const urls = files.flatMap((file) => file.urls).flatMap((url) => [url, withCorsParam(url) ?? url])
  await Promise.allSettled([...new Set(urls)].map((url) => fetch(url, { cache: 'reload' })))
}
