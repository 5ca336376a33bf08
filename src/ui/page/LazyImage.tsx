import { Suspense, type ComponentPropsWithRef, type ComponentType } from 'react'
import { cn } from '../cn'

interface LazyImageProps extends ComponentPropsWithRef<'img'> {
  /** How far outside the viewport an image starts to load. */
  rootMargin?: string
}

type CachedImageProps = Omit<LazyImageProps, 'src' | 'ref'> & { src: string }

let CachedImage: ComponentType<CachedImageProps> | undefined

/** Registers the image component that uses cached copies and works offline. Called once, before the first render. */
export function registerCachedImage(component: ComponentType<CachedImageProps>): void {
  CachedImage = component
}

export function LazyImage({ src, alt = '', rootMargin = '600px', ref, ...rest }: LazyImageProps) {
  if (!src) return <img {...rest} ref={ref} alt={alt} />
  if (!CachedImage) return <img {...rest} ref={ref} src={src} alt={alt} loading="lazy" />
  return (
    // Keeps the place of the image until the code of `CachedImage` is loaded.
    <Suspense
      fallback={
        <span role="img" aria-label={alt || undefined} className={cn('block', rest.className)} style={rest.style} />
      }
    >
      <CachedImage {...rest} src={src} alt={alt} loading="lazy" rootMargin={rootMargin} />
    </Suspense>
  )
}
