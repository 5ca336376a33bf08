import { appLogger } from '@/core/log/appLogger'
import { db, type FileCacheRecord } from '../db'
import { getDeviceFiles, type DeviceFiles } from './deviceFiles'
import { DeviceFileStore, getExtension } from './DeviceFileStore'
import {
  clearMediaCacheQuotaBlocks,
  isMediaCacheTypeTemporarilyBlocked,
  pruneMediaCache,
  pruneMediaCacheForQuota,
  runMediaCacheWrite,
} from './mediaCacheEviction'
import {
  findMediaCacheItem,
  purgeMediaCacheByFileId,
  readMediaCacheStats,
  removeAllMediaCacheItems,
  removeMediaCacheByPathnames,
  removeMediaCacheByUrl,
} from './mediaCacheItems'
import { isCachedMediaType, MEDIA_CACHE_MAX_FILE_BYTES, shouldTouchMediaAccess } from './mediaCacheRules'
import { resolveMediaCacheIdentity } from './mediaIdentity'

const PRUNE_DELAY_MS = 2_000
const MEDIA_CACHE_DIRS = ['images', 'audios', 'videos', 'files']

/** The files on this device, including cached copies of remote images, audio and video. */
export class FileStorageService extends DeviceFileStore {
  private pruning: ReturnType<typeof setTimeout> | undefined

  /** Returns true if the media file is cached afterwards. */
  async cacheMedia(url: string, bytes: Blob, type = 'image', { fileId }: { fileId?: string } = {}): Promise<boolean> {
    const { size } = bytes
    if (isCachedMediaType(type) && size > MEDIA_CACHE_MAX_FILE_BYTES[type]) {
      const limit = MEDIA_CACHE_MAX_FILE_BYTES[type]
      appLogger.info('[FileStorage] 媒体超过缓存体积上限，跳过缓存', { type, size, limit })
      return false
    }
    if (isMediaCacheTypeTemporarilyBlocked(type)) return false

    const { id, sourcePath, variant } = resolveMediaCacheIdentity(url)
    const known = await db.fileCache.get(id)
    if (known?.sourcePath === sourcePath) return true
    if (known) await this.deleteFile(id) // another file whose URL has the same hash

    await pruneMediaCacheForQuota(this.deleteFile)
    const typed = bytes.type ? bytes : bytes.slice(0, size, 'application/octet-stream')
    const details = { fileName: `${id}.${getExtension(typed.type)}`, sourcePath, variant, fileId }
    const isWritten = await runMediaCacheWrite(type, () => this.save(id, typed, type, details), this.deleteFile)
    if (isWritten) this.pruneSoon()
    return isWritten
  }

  /** Debounced, because pruning reads every cached item: scrolling through a list must not prune once per picture. */
  private pruneSoon(): void {
    clearTimeout(this.pruning)
    this.pruning = setTimeout(() => {
      pruneMediaCache(this.deleteFile).catch((error: unknown) =>
        appLogger.warn('[FileStorage] 媒体缓存淘汰失败（忽略）', { error: String(error) }),
      )
    }, PRUNE_DELAY_MS)
  }

  async getMediaLocalUrl(url: string): Promise<string | null> {
    const row = await findMediaCacheItem(url)
    if (!row) return null
    await this.touchMediaAccess(row)
    return this.urlOfRow(row)
  }

  async touchMediaAccess(row: FileCacheRecord): Promise<void> {
    if (!shouldTouchMediaAccess(row)) return
    await db.fileCache.update(row.id, { lastAccessAt: new Date() }).catch(() => undefined)
  }

  isMediaCached = async (url: string): Promise<boolean> =>
    url.startsWith('http') && Boolean(await findMediaCacheItem(url))

  getMediaCacheStats = readMediaCacheStats

  async removeMediaByUrl(url: string): Promise<void> {
    if (url.startsWith('http')) await removeMediaCacheByUrl(this.deleteFile, url)
  }

  removeMediaByPathnames = (paths: readonly string[]): Promise<number> =>
    removeMediaCacheByPathnames(this.deleteFile, paths)

  purgeByFileId = (fileId: string): Promise<number> => purgeMediaCacheByFileId(this.deleteFile, fileId)

  /**
   * Deletes the cached media, and files in the file system that have no row in `fileCache`. Files that still have to be
   * uploaded have a row, so they stay.
   */
  async clearAllMediaFiles(): Promise<{ deleted: number }> {
    const deleted = await removeAllMediaCacheItems(this.deleteFile)
    clearMediaCacheQuotaBlocks()
    const files = getDeviceFiles()
    if (files) for (const folder of MEDIA_CACHE_DIRS) await this.sweepFolder(files, folder)
    appLogger.info('[FileStorage] 已清理本机媒体缓存', { deleted })
    return { deleted }
  }

  /**
   * Deletes files without a row. When a session ends, the user's rows have already been deleted, so this deletes all of
   * the user's files.
   */
  private async sweepFolder(files: DeviceFiles, folder: string): Promise<void> {
    const names = await files.list(folder).catch(() => [])
    const ids = names.map((name) => name.replace(/\.[^.]*$/, ''))
    const rows = await db.fileCache.bulkGet(ids)
    const left = names.filter(
      (_, at) => !rows[at] && !this.beingSaved.has(ids[at]!) && /^(media|local)_/.test(ids[at]!),
    )
    for (const name of left) await files.remove(`${folder}/${name}`).catch(() => undefined)
    const deleted = left.filter((name) => name.startsWith('local_')).length
    if (deleted) appLogger.info('[FileStorage] 已清理待上传明文媒体', { deleted })
  }
}

export const fileStorageService = new FileStorageService()
