import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { withCorsParam } from '@/core/platform/corsMedia'
import { getCurrentUserId } from '../currentUser'
import { fileStorageService } from './fileStorageService'
import { isMediaCacheBanned } from './mediaCacheBans'
import { canPersistMediaCache, isCachedMediaType, MEDIA_CACHE_MAX_FILE_BYTES } from './mediaCacheRules'
import { resolveMediaCacheTarget } from './mediaIdentity'

/** Downloads remote media into the local cache, and gives screens the local URLs. */

const isObjectUrl = (url: string): boolean => url.startsWith('blob:')

/** A local URL, or null if the file isn't cached. The caller must pass object URLs to `revokeMediaUrls` after use. */
export async function getCachedMediaUrl(url: string): Promise<string | null> {
  if (!url.startsWith('http') || isMediaCacheBanned(url)) return null
  try {
    const localUrl = await fileStorageService.getMediaLocalUrl(url)
    if (!localUrl || !isMediaCacheBanned(url)) return localUrl
    revokeMediaUrls([localUrl])
  } catch {
    // If the cache can't be read, the caller uses the remote URL.
  }
  return null
}

export async function resolveCachedMediaUrls(
  urls: readonly string[],
): Promise<{ urls: string[]; createdBlobUrls: string[] }> {
  const local = await Promise.all(urls.map(getCachedMediaUrl))
  return {
    urls: urls.map((url, index) => local[index] ?? url),
    createdBlobUrls: local.filter((url) => url !== null && isObjectUrl(url)) as string[],
  }
}

export const revokeMediaUrls = (urls: readonly string[]): void =>
  urls.filter(isObjectUrl).forEach((url) => URL.revokeObjectURL(url))

export interface WarmupOptions {
  /** Private media are never cached. */
  privacy?: boolean
  /** The id of the drive file that the URL belongs to. */
  fileId?: string
}

const inflight = new Set<string>()
let lastConnectionType = 'unknown'

/** Downloads a file into the cache, large ones over Wi-Fi only. Returns true if the file is cached afterwards. */
export async function warmMediaCache(url: string, type = 'image', options: WarmupOptions = {}): Promise<boolean> {
  const fetchUrl = withCorsParam(url)
  if (!fetchUrl || options.privacy) return false
  if (isMediaCacheBanned(url) || !networkService.getStatus() || inflight.has(url)) return false
  inflight.add(url)
  try {
    if (await fileStorageService.isMediaCached(url)) return true
    if (!(await mayFetch(url, type))) return false
    const userId = getCurrentUserId()
    const isWanted = () => !isMediaCacheBanned(url) && getCurrentUserId() === userId
    const bytes = await download(fetchUrl, type, isWanted)
    if (!bytes || !(await putMedia(url, bytes, type, options))) return false
    if (isWanted()) return true
    // The file was banned, or the session ended, while it was being written: the clean-up ran too early to delete it.
    await fileStorageService.removeMediaByUrl(url)
    return false
  } catch (error) {
    appLogger.debug('[MediaCache] 缓存媒体失败（忽略）', { type, error: String(error) })
    return false
  } finally {
    inflight.delete(url)
  }
}

/** On mobile data only small versions of pictures are downloaded. */
async function mayFetch(url: string, type: string): Promise<boolean> {
  const isSmall = type === 'image' && resolveMediaCacheTarget(url).variant !== 'original'
  if (isSmall) return true
  lastConnectionType = await networkService.getStatusAsync().then(
    ({ connectionType }) => connectionType,
    () => lastConnectionType,
  )
  return lastConnectionType === 'wifi'
}

async function download(url: string, type: string, isWanted: () => boolean): Promise<Blob | null> {
  if (!isWanted()) return null
  const limit = MEDIA_CACHE_MAX_FILE_BYTES[isCachedMediaType(type) ? type : 'image']
  const answer = await fetch(url, { cache: 'force-cache' })
  if (!answer.ok || !isWanted()) return null
  const size = Number(answer.headers.get('content-length') ?? 0)
  if (size > limit) {
    await answer.body?.cancel().catch(() => undefined)
    appLogger.info('[MediaCache] 媒体超过缓存上限，跳过', { type, size, limit })
    return null
  }
  const bytes = await answer.blob()
  return bytes.size > 0 && bytes.size <= limit && isWanted() ? bytes : null
}

async function putMedia(url: string, bytes: Blob, type: string, { privacy, fileId }: WarmupOptions): Promise<boolean> {
  if (canPersistMediaCache({ url, privacy })) return fileStorageService.cacheMedia(url, bytes, type, { fileId })
  appLogger.debug('[MediaCache] 拒绝落盘（隐私标记或非 http 地址）', { type })
  return false
}
