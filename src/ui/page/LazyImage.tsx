import type { ComponentPropsWithRef, ComponentType } from 'react'

interface LazyImageProps extends ComponentPropsWithRef<'img'> {
  /** How far from the window an image starts to load. */
  rootMargin?: string
}

let CachedImage: ComponentType<LazyImageProps> | undefined

/** Called once, before the first page is drawn: the image that knows the device's copies and works offline. */
export function registerCachedImage(component: ComponentType<LazyImageProps>): void {
  CachedImage = component
}

export function LazyImage({ src, alt = '', rootMargin = '600px', ...rest }: LazyImageProps) {
  if (!src) return <img {...rest} alt={alt} />
  if (!CachedImage) return <img {...rest} src={src} alt={alt} loading="lazy" />
  return <CachedImage {...rest} src={src} alt={alt} loading="lazy" rootMargin={rootMargin} />
}
