import { createSafeObjectUrl } from '@/core/device/createSafeObjectUrl'
import { appLogger } from '@/core/log/appLogger'
import { withCorsParam } from '@/core/platform/corsMedia'
import type { CustomTheme, ThemeAsset } from './applyThemeToDocument'
import type { ThemeIconKey } from './themeFormat'

const MAX_IMAGE_BYTES = 10 * 1024 * 1024

const cacheName = (userId: string): string => `velmorine-theme-${userId}`

/** Uses the file id as the key, because the signed URL of a picture changes. */
const cacheKey = (fileId: string): string => `${location.origin}/__theme_asset/${encodeURIComponent(fileId)}`

const openCache = (userId: string): Promise<Cache | null> =>
  Promise.resolve()
    .then(() => caches.open(cacheName(userId)))
    .catch(() => null)

/** The asset's URL, or null if it can't safely be used in a style sheet and a request. */
export const safeThemeAssetUrl = ({ url }: ThemeAsset): string | null =>
  typeof url === 'string' && /^(https:\/\/|\/(?!\/))[^"'\\\s]*$/.test(url) ? url : null

/** An object URL of the picture, or null. The caller has to revoke it. */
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
    return await createSafeObjectUrl(image)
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
  // A plain request, because the login token must not be sent to a picture host.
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
