import { Suspense, type ComponentPropsWithRef, type ComponentType } from 'react'
import { cn } from '../cn'

interface LazyImageProps extends ComponentPropsWithRef<'img'> {
  /** How far from the window an image starts to load. */
  rootMargin?: string
}

type CachedImageProps = Omit<LazyImageProps, 'src' | 'ref'> & { src: string }

let CachedImage: ComponentType<CachedImageProps> | undefined

/** Called once, before the first page is drawn: the image that knows the device's copies and works offline. */
export function registerCachedImage(component: ComponentType<CachedImageProps>): void {
  CachedImage = component
}

export function LazyImage({ src, alt = '', rootMargin = '600px', ref, ...rest }: LazyImageProps) {
  if (!src) return <img {...rest} ref={ref} alt={alt} />
  if (!CachedImage) return <img {...rest} ref={ref} src={src} alt={alt} loading="lazy" />
  return (
    // Its place until the code for pictures has come.
    <Suspense
      fallback={
        <span role="img" aria-label={alt || undefined} className={cn('block', rest.className)} style={rest.style} />
      }
    >
      <CachedImage {...rest} src={src} alt={alt} loading="lazy" rootMargin={rootMargin} />
    </Suspense>
  )
}
