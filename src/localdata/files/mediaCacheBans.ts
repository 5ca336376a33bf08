import { keyValueStore } from '@/core/storage/keyValueStore'
import { isHttpUrl } from './mediaCacheRules'
import { parseMediaUrl, stableMediaIdentity } from './mediaIdentity'

/** Media that the user has made private or deleted. They are neither shown from the cache nor cached again. */

const MEDIA_BANS_STORAGE_KEY = 'velmorine-media-cache-bans:v1'
const MAX_BANNED_MEDIA_KEYS = 2000

/** The keys of the banned media, each with the time of its ban. Loaded from storage on first use. */
let bannedMediaKeys: Map<string, number> | null = null

/**
 * The path in the URL of a file. All sizes of a picture have the same path, so they are banned together. Null if the
 * path has no file extension, because other files may have the same path: all video frames, for example, differ only in
 * their parameters.
 */
export const objectPathOf = (url: string): string | null => {
  const pathname = isHttpUrl(url) ? parseMediaUrl(url)?.pathname : undefined
  return pathname && /\.[a-z\d]{2,8}$/i.test(pathname) ? pathname : null
}

const mediaBanKeyOf = (url: string): string | null =>
  isHttpUrl(url) && parseMediaUrl(url) ? (objectPathOf(url) ?? stableMediaIdentity(url)) : null

function loadBannedMediaKeys(): Map<string, number> {
  if (bannedMediaKeys) return bannedMediaKeys
  bannedMediaKeys = new Map()
  try {
    const stored = JSON.parse(keyValueStore.read(MEDIA_BANS_STORAGE_KEY) ?? '{}') as { keys?: Record<string, unknown> }
    for (const [key, time] of Object.entries(stored.keys ?? {})) {
      if (key) bannedMediaKeys.set(key, typeof time === 'number' ? time : 0)
    }
  } catch {
    // The stored list is unreadable: start without bans.
  }
  return bannedMediaKeys
}

function persistBannedMediaKeys(bans: Map<string, number>): void {
  if (!bans.size) {
    keyValueStore.remove(MEDIA_BANS_STORAGE_KEY)
    return
  }
  const newest = [...bans].sort(([, a], [, b]) => a - b).slice(-MAX_BANNED_MEDIA_KEYS)
  keyValueStore.write(MEDIA_BANS_STORAGE_KEY, JSON.stringify({ version: 1, keys: Object.fromEntries(newest) }))
}

export function isMediaCacheBanned(url: string): boolean {
  const key = mediaBanKeyOf(url)
  return key !== null && loadBannedMediaKeys().has(key)
}

export function banMediaCacheForUrls(urls: readonly string[]): void {
  const keys = urls.map(mediaBanKeyOf).filter((key) => key !== null)
  if (!keys.length) return
  const bans = loadBannedMediaKeys()
  keys.forEach((key) => bans.set(key, Date.now()))
  persistBannedMediaKeys(bans)
}

export function clearMediaCacheBansForUrls(urls: readonly string[]): void {
  const bans = loadBannedMediaKeys()
  const lifted = urls.map(mediaBanKeyOf).filter((key) => key !== null && bans.delete(key))
  if (lifted.length) persistBannedMediaKeys(bans)
}

export function clearAllMediaCacheBans(): void {
  bannedMediaKeys = new Map()
  keyValueStore.remove(MEDIA_BANS_STORAGE_KEY)
}
