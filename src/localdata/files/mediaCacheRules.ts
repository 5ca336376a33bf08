import type { FileCacheRecord } from '../db'

const MIB = 1024 * 1024

export type CachedMediaType = 'image' | 'audio' | 'video'

export const MEDIA_CACHE_MAX_ENTRIES: Record<CachedMediaType, number> = { image: 400, audio: 120, video: 40 }
export const MEDIA_CACHE_MAX_FILE_BYTES: Record<CachedMediaType, number> = {
  image: 40 * MIB,
  audio: 120 * MIB,
  video: 50 * MIB,
}
export const MEDIA_CACHE_MAX_TOTAL_BYTES = 2048 * MIB
const MEDIA_CACHE_ACCESS_WRITE_INTERVAL_MS = 60_000

export const isCachedMediaType = (type: string): type is CachedMediaType => type in MEDIA_CACHE_MAX_ENTRIES

export const isHttpUrl = (url: string): boolean => /^https?:\/\//i.test(url)

/** Private media must not be stored unencrypted on the device. Files that are already on the device need no copy. */
export const canPersistMediaCache = ({ url, privacy }: { url: string; privacy?: boolean }): boolean =>
  !privacy && isHttpUrl(url) && !url.includes('/_capacitor_file_/')

/** Limits how often the access time is saved: scrolling through a list must not write a row for every picture. */
export const shouldTouchMediaAccess = ({ lastAccessAt }: Pick<FileCacheRecord, 'lastAccessAt'>): boolean =>
  !lastAccessAt || Date.now() - lastAccessAt.getTime() >= MEDIA_CACHE_ACCESS_WRITE_INTERVAL_MS
