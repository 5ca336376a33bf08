import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { appLogger } from '@/core/log/appLogger'
import type { ChatFile } from '../types'

const REFRESH_AHEAD_SECONDS = 300
const MAX_KEPT_IMAGES = 50

const expiryOf = (url: string): string | null => {
  try {
    return new URL(url).searchParams.get('Expires')
  } catch {
    return null
  }
}

/** Returns true if the URL expires soon, or if it has no `Expires` parameter. */
export function isSignedUrlExpiring(url: string): boolean {
  const expires = expiryOf(url)
  return expires === null || parseInt(expires, 10) < Date.now() / 1000 + REFRESH_AHEAD_SECONDS
}

/** Returns a fresh URL for a stored file, or the old URL if the request fails. */
export async function refreshSignedUrl(url: string): Promise<string> {
  if (!url || !isSignedUrlExpiring(url)) return url
  try {
    const key = decodeURIComponent(new URL(url).pathname.slice(1))
    if (!key) return url
    return (await apiClient.get<{ url?: string }>('/api/oss/sign-url', { key })).url || url
  } catch (failure) {
    appLogger.error('[SignedUrl] Failed to refresh signed URL', { error: String(failure) })
    return url
  }
}

const keptImages = new Map<string, string>()

/** Like `refreshSignedUrl`, but cached until the new URL expires: scrolling needs the same images again and again. */
export async function refreshImageUrl(url: string): Promise<string> {
  const kept = keptImages.get(url)
  if (kept && !(expiryOf(kept) && isSignedUrlExpiring(kept))) return kept
  const fresh = await refreshSignedUrl(url)
  keptImages.delete(url)
  if (keptImages.size >= MAX_KEPT_IMAGES) keptImages.delete(keptImages.keys().next().value!)
  keptImages.set(url, fresh)
  return fresh
}

export async function refreshLivePhotoVideoUrl(file: ChatFile): Promise<ChatFile> {
  const { livePhotoVideo } = file
  if (!livePhotoVideo?.url) return file
  return { ...file, livePhotoVideo: { ...livePhotoVideo, url: await refreshSignedUrl(livePhotoVideo.url) } }
}

interface WithImages {
  images?: { id: string; url: string }[]
}

/** Refreshes the image URLs of records that contain images, such as diaries. */
export const refreshMessageImageUrls = <T extends WithImages>(records: readonly T[]): Promise<T[]> =>
  Promise.all(
    records.map(async (record) => {
      if (!record.images?.length) return record
      return { ...record, images: await Promise.all(record.images.map(refreshStoredImage)) }
    }),
  )

async function refreshStoredImage<Image extends { id: string; url: string }>(image: Image): Promise<Image> {
  if (!isSignedUrlExpiring(image.url)) return image
  try {
    const { url } = await apiClient.get<{ url?: string }>(`/upload/${pathSegment(image.id)}/url`)
    return { ...image, url: url || image.url }
  } catch (failure) {
    appLogger.error('[SignedUrl] Failed to refresh signed URL', { error: String(failure) })
    return image
  }
}
