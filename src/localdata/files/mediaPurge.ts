import { appLogger } from '@/core/log/appLogger'
import { fileStorageService } from './fileStorageService'
import { banMediaCacheForUrls, objectPathOf } from './mediaCacheBans'
import { isHttpUrl } from './mediaCacheRules'

/** Deletes all cached copies of these media, in every size, and prevents them from being cached again. */
export async function purgeMediaCacheForUrls(urls: readonly string[]): Promise<void> {
  const remote = [...new Set(urls)].filter((url) => typeof url === 'string' && isHttpUrl(url))
  banMediaCacheForUrls(remote)
  for (const url of remote) await removeQuietly(url)
  const paths = [...new Set(remote.map(objectPathOf))].filter((path) => path !== null)
  if (!paths.length) return
  await fileStorageService.removeMediaByPathnames(paths).catch((error: unknown) => {
    appLogger.debug('[MediaCache] 按内容路径清理媒体缓存失败（忽略）', { error: String(error) })
  })
}

const removeQuietly = (url: string): Promise<void> =>
  fileStorageService.removeMediaByUrl(url).catch((error: unknown) => {
    appLogger.debug('[MediaCache] 清理媒体缓存失败（忽略）', { error: String(error) })
  })

/** Deletes one cached copy in the background. The file may be cached again. */
export const forgetMediaCache = (url: string): void => void removeQuietly(url)

/** Deletes the cached copies, in all sizes, of one drive file. The file may be cached again. */
export const purgeByFileId = (fileId: string): Promise<number> => fileStorageService.purgeByFileId(fileId)
