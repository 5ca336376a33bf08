import { addressOfBytes } from '@/core/device/addressOfBytes'
import { appLogger } from '@/core/log/appLogger'
import { withCorsParam } from '@/core/platform/corsMedia'
import type { CustomTheme, ThemeAsset } from './applyThemeToDocument'
import type { ThemeIconKey } from './themeFormat'

const MAX_IMAGE_BYTES = 10 * 1024 * 1024

const cacheName = (userId: string): string => `velmorine-theme-${userId}`

/** Keyed by file, not by address: a signed address changes, the picture does not. */
const cacheKey = (fileId: string): string => `${location.origin}/__theme_asset/${encodeURIComponent(fileId)}`

const openCache = (userId: string): Promise<Cache | null> =>
  Promise.resolve()
    .then(() => caches.open(cacheName(userId)))
    .catch(() => null)

/** The asset's own address, when it may stand in a stylesheet and be fetched at all. */
export const safeThemeAssetUrl = ({ url }: ThemeAsset): string | null =>
  typeof url === 'string' && /^(https:\/\/|\/(?!\/))[^"'\\\s]*$/.test(url) ? url : null

/** A local address of the picture, or null. The caller releases it. */
export async function loadThemeAssetUrl(userId: string, asset: ThemeAsset): Promise<string | null> {
  const { fileId } = asset
  try {
    const cache = await openCache(userId)
    const cached = await cache?.match(cacheKey(fileId)).catch(() => undefined)
    const image = cached ? await cached.blob() : await downloadImage(asset)
    if (!image) return null
    if (!cached)
      await cache
        ?.put(cacheKey(fileId), new Response(image, { headers: { 'Content-Type': image.type } }))
        .catch(() => undefined)
    return await addressOfBytes(image)
  } catch (failure) {
    appLogger.warn('[theme] 主题图片字节加载失败', { fileId, error: (failure as Error).message })
    return null
  }
}

async function downloadImage(asset: ThemeAsset): Promise<Blob | null> {
  const { fileId } = asset
  const url = safeThemeAssetUrl(asset)
  if (!url) {
    appLogger.warn('[theme] 主题图片地址不可用', { fileId })
    return null
  }
  // A plain request: the login token is nothing for a picture host.
  const answer = await fetch(withCorsParam(url) ?? url)
  if (!answer.ok) {
    appLogger.warn('[theme] 主题图片下载失败', { fileId, status: answer.status })
    return null
  }
  const type = answer.headers.get('Content-Type') ?? ''
  if (!type.startsWith('image/')) {
    appLogger.warn('[theme] 主题图片类型不是图片', { fileId, type })
    return null
  }
  const image = await answer.blob()
  if (image.size <= MAX_IMAGE_BYTES) return image
  appLogger.warn('[theme] 主题图片超过 10MB，跳过缓存', { fileId, size: image.size })
  return null
}

export type ThemeIconUrls = Partial<Record<ThemeIconKey, string>>

export async function loadThemeIconUrls(userId: string, theme: CustomTheme | null): Promise<ThemeIconUrls> {
  const assets = new Map(theme?.assets.map((asset) => [asset.fileId, asset]))
  const loaded = await Promise.all(
    Object.entries(theme?.spec.icons ?? {}).map(async ([key, fileId]) => {
      const asset = assets.get(fileId)
      return [key, asset && (await loadThemeAssetUrl(userId, asset))] as const
    }),
  )
  return Object.fromEntries(loaded.filter(([, url]) => url)) as ThemeIconUrls
}

export function clearThemeAssetCache(userId: string): void {
  if (typeof caches !== 'undefined') void caches.delete(cacheName(userId)).catch(() => undefined)
}
