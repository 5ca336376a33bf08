import { useEffect, type ImgHTMLAttributes, type ReactNode, type SyntheticEvent } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { warmMediaCache } from '@/localdata/files/mediaWarmup'
import { ImagePlaceholder, type ImagePlaceholderSize } from './ImagePlaceholder'
import { useImageSource } from './useImageSource'
import { useNearViewport } from './useNearViewport'

interface OfflineAwareImageProps extends Omit<ImgHTMLAttributes<HTMLImageElement>, 'src'> {
  src: string
  /** Whether the device may keep a copy. */
  cacheable?: boolean
  /** What replaces the picture when it cannot be shown; `false` keeps the image element. */
  fallback?: false | ReactNode | ((state: { offline: boolean }) => ReactNode)
  placeholderSize?: ImagePlaceholderSize
  placeholderLabel?: string
  rootMargin?: string
}

/** An image that also works offline: it prefers the copy that is cached on the device. */
export function OfflineAwareImage({
  src,
  alt = '',
  loading,
  cacheable = true,
  fallback,
  placeholderSize = 'card',
  placeholderLabel,
  rootMargin = '600px',
  onLoad,
  onError,
  ...rest
}: OfflineAwareImageProps) {
  const { visible, canWork } = usePageActivity()
  const { ref, isNear } = useNearViewport(loading === 'lazy', rootMargin)
  const source = useImageSource(src, isNear)
  const { url, isLocal, isInBrowserCache, hasLoaded, hasFailed, isOffline, isReadable, markLoaded, tryNext } = source

  // Caches a picture that came over the network, for offline use.
  const isWorthKeeping = cacheable && canWork && hasLoaded && !isLocal && !isInBrowserCache
  useEffect(() => {
    if (isWorthKeeping) void warmMediaCache(src, 'image').catch(() => false)
  }, [isWorthKeeping, src])

  const { title, className, style } = rest
  const placeholder = { size: placeholderSize, alt, title, className, style: { ...style, opacity: 1 } }
  if (!url && !hasFailed) return <ImagePlaceholder loading {...placeholder} />
  if (hasFailed && fallback !== false) {
    const given = typeof fallback === 'function' ? fallback({ offline: isOffline }) : fallback
    return given ?? <ImagePlaceholder offline={isOffline} label={placeholderLabel} {...placeholder} />
  }

  const mayLoad = isLocal || hasLoaded || (visible && isNear)
  const handleLoad = (event: SyntheticEvent<HTMLImageElement>) => {
    markLoaded()
    onLoad?.(event)
  }
  const handleError = async (event: SyntheticEvent<HTMLImageElement>) => {
    if (await tryNext()) onError?.(event)
  }
  return (
    <img
      {...rest}
      ref={ref}
      // Browsers draw an image without `src` as broken, so it is hidden.
      style={mayLoad ? style : { ...style, visibility: 'hidden' }}
      alt={alt}
      src={mayLoad ? (url ?? undefined) : undefined}
      crossOrigin={isReadable ? 'anonymous' : undefined}
      onLoad={handleLoad}
      onError={(event) => void handleError(event)}
    />
  )
}
