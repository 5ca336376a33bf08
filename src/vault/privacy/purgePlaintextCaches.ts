import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { db } from '@/localdata/db'
import { isHttpUrl } from '@/localdata/files/mediaCacheRules'
import { purgeByFileId, purgeMediaCacheForUrls } from '@/localdata/files/mediaPurge'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import type { PlainFile } from '@/media/private/vaultFiles'
import { ossVideoFrameUrl } from '@/media/video/ossVideoFrameUrl'
import { dropPreviews } from '@/previews/loading/previewCache'
import { purgeDriveItemCache } from '@/services/driveCache'
import { scrubMessageSnapshots } from './scrubMessageSnapshots'
import { scrubQueryCache } from './scrubQueryCache'

/** The copy of a photo that lists show. Not every caller was told of it. */
const smallUrlOf = (url: string) => `${url}${url.includes('?') ? '&' : '?'}x-oss-process=image/resize,w_800`

/** Every address under which the device may have kept something of the files. */
export const addressesOf = (files: readonly PlainFile[]): string[] => {
  const urls = files.flatMap(({ url = '', thumbnailUrl, livePhotoVideoUrl }) => [
    url,
    thumbnailUrl,
    livePhotoVideoUrl,
    ossVideoFrameUrl(url),
    url && smallUrlOf(url),
  ])
  return [...new Set(urls.filter((url): url is string => typeof url === 'string' && isHttpUrl(url)))]
}

/** An upload whose files have arrived still has them here until its message is written. */
async function forgetUploaded(fileIds: readonly string[]): Promise<void> {
  for (const { uploadedIds = [], fileCacheIds } of await db.mediaUploads.toArray())
    await db.fileCache.bulkDelete(fileCacheIds.filter((_, at) => fileIds.includes(uploadedIds[at] ?? '')))
}

/** Takes every readable copy from this device, and keeps new ones away. What fails is logged and does not stop the rest. */
export async function purgePlaintextCaches(files: readonly PlainFile[]): Promise<void> {
  const fileIds = files.map(({ id }) => id)
  const urls = addressesOf(files)
  const steps = [
    () => purgeMediaCacheForUrls(urls),
    () => Promise.all(fileIds.map(purgeByFileId)),
    () => Promise.all(fileIds.map(purgeDriveItemCache)),
    () => dropPreviews(fileIds),
    () => forgetUploaded(fileIds),
    () => scrubMessageSnapshots(fileIds),
    () => scrubQueryCache(fileIds, urls),
    // Forwarded conversations have ids of their own, whichever file they were read out of.
    () => invalidateLocalFirst(['wechat-records']),
  ]
  for (const step of steps)
    try {
      await step()
    } catch (failure) {
      appLogger.warn('[PrivacyPurge] 清理本机明文缓存失败（忽略）', { error: failureText(failure) })
    }
}

/** The browser would show a refused address for another hour out of its own cache; asked anew, it forgets. */
export async function forgetInBrowser(files: readonly PlainFile[]): Promise<void> {
  await Promise.allSettled(addressesOf(files).map((url) => fetch(url, { cache: 'reload' })))
}
