import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { withCorsParam } from '@/core/platform/corsMedia'
import { db, filesOfUpload } from '@/localdata/db'
import { forgetMediaCache, purgeByFileId, purgeMediaCacheForUrls } from '@/localdata/files/mediaPurge'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import { dropPreviews } from '@/previews/loading/previewCache'
import { forgetDriveItems, purgeDriveItemCache } from '@/services/driveCache'
import { forgetLastPicture } from '@/shell/launch/lastPicture'
import { deleteKeptPictures } from './keptPictures'
import { scrubMessageSnapshots } from './scrubMessageSnapshots'
import { scrubQueryCache } from './scrubQueryCache'
import { privacyChangeOf, type TracedFile } from './traceFiles'

/** An upload whose files have arrived still has them here until its message is written. */
async function forgetUploaded(fileIds: readonly string[]): Promise<void> {
  for (const task of await db.mediaUploads.toArray()) {
    const isPrivate = (_: string[], at: number) => fileIds.includes(task.uploadedIds?.[at] ?? '')
    await db.fileCache.bulkDelete(filesOfUpload(task).filter(isPrivate).flat())
  }
}

/**
 * Takes every readable copy from this device. New ones are kept away, unless `mayComeBack`: of a file that another
 * device moved, this one does not hear when it is public again. What fails is logged and does not stop the rest.
 */
export async function purgePlaintextCaches(files: readonly TracedFile[], { mayComeBack = false } = {}): Promise<void> {
  const urls = files.flatMap((file) => file.urls)
  const change = privacyChangeOf(files)
  const { fileIds } = change
  const steps: (() => unknown)[] = [
    forgetLastPicture,
    () => (mayComeBack ? urls.forEach(forgetMediaCache) : purgeMediaCacheForUrls(urls)),
    () => Promise.all(fileIds.map(purgeByFileId)),
    () => deleteKeptPictures(fileIds),
    () => (mayComeBack ? forgetDriveItems(fileIds) : Promise.all(files.map(({ id }) => purgeDriveItemCache(id)))),
    () => dropPreviews(fileIds),
    () => forgetUploaded(fileIds),
    () => scrubMessageSnapshots(change),
    () => scrubQueryCache(change),
    // Their rows don't name the file: forwarded conversations have ids of their own, search results those of messages.
    () => invalidateLocalFirst(['wechat-records', 'search']),
  ]
  for (const step of steps)
    try {
      await step()
    } catch (failure) {
      appLogger.warn('[PrivacyPurge] 清理本机明文缓存失败（忽略）', { error: failureText(failure) })
    }
}

/** The browser would show a refused address for another hour out of its own cache; asked anew, it forgets. */
export async function forgetInBrowser(files: readonly TracedFile[]): Promise<void> {
  // Pictures are loaded under an address of their own where their content may be read.
  const urls = files.flatMap((file) => file.urls).flatMap((url) => [url, withCorsParam(url) ?? url])
  await Promise.allSettled([...new Set(urls)].map((url) => fetch(url, { cache: 'reload' })))
}
