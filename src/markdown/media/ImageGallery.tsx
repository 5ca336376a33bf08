import { createContext, useContext, type ReactNode } from 'react'
import { openImageViewer } from '@/media/viewer/openImageViewer'
import { resolveImageSrc, assetMapKey, type MarkdownAssetMap } from './mediaAddresses'

interface ImageGallery {
  urls: readonly string[]
  /** `from` is the element that was tapped, because the same picture may appear twice in a text. */
  open(url: string, from: Element): void
}

const GalleryContext = createContext<ImageGallery | null>(null)

interface GalleryProps {
  /** The addresses of the pictures, as written in the text. */
  urls: readonly string[]
  children: ReactNode
}

/** Provides all pictures of one text, so that the viewer can swipe through them. */
export function MarkdownImageGalleryProvider({ urls: written, children }: GalleryProps) {
  const resolve = useAssetUrlResolver()
  const urls = written.map(resolve)
  const gallery = {
    urls,
    open: (url: string, from: Element) => openMarkdownImageGallery(urls, url, sameBefore(from)),
  }
  return <GalleryContext value={gallery}>{children}</GalleryContext>
}

/** How many times the same picture appears in the text before this one. Each picture has its URL in `data-picture`. */
function sameBefore(picture: Element): number {
  const pictures = picture.closest('.markdown')?.querySelectorAll<HTMLElement>('[data-picture]') ?? []
  const address = (picture as HTMLElement).dataset.picture
  return Array.from(pictures)
    .filter(({ dataset }) => dataset.picture === address)
    .findIndex((each) => each === picture)
}

export const useMarkdownImageGallery = (): ImageGallery | null => useContext(GalleryContext)

export function openMarkdownImageGallery(urls: readonly string[], url: string, sameBefore = 0): void {
  const places = urls.flatMap((each, place) => (each === url ? [place] : []))
  const explicitIndex = places[sameBefore] ?? places[0]
  if (explicitIndex === undefined) openImageViewer(url)
  else openImageViewer(url, urls, { explicitIndex })
}

const AssetMapContext = createContext<MarkdownAssetMap>(new Map())

/** The files that belong to a text. The text may mention them by name, without a URL. */
export const MarkdownAssetMapProvider = AssetMapContext

/** Returns a function that turns an address from a text into the URL to load. */
export function useAssetUrlResolver(): (address: string) => string {
  const assets = useContext(AssetMapContext)
  return (address) => {
    const resolved = resolveImageSrc(address)
    return resolved === address ? (assets.get(assetMapKey(address) ?? '') ?? address) : resolved
  }
}
