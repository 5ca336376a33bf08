import { createContext, useContext, type ReactNode } from 'react'
import { openImageViewer } from '@/media/viewer/openImageViewer'
import { resolveImageSrc, assetMapKey, type MarkdownAssetMap } from './mediaAddresses'

interface ImageGallery {
  urls: readonly string[]
  /** `from` is the picture that was tapped: the same one may stand in a text twice. */
  open(url: string, from: Element): void
}

const GalleryContext = createContext<ImageGallery | null>(null)

interface GalleryProps {
  /** As the text names them. */
  urls: readonly string[]
  children: ReactNode
}

/** All pictures of one text: tapping one leads through them all. */
export function MarkdownImageGalleryProvider({ urls: written, children }: GalleryProps) {
  const resolve = useAssetUrlResolver()
  const urls = written.map(resolve)
  const gallery = {
    urls,
    open: (url: string, from: Element) => openMarkdownImageGallery(urls, url, sameBefore(from)),
  }
  return <GalleryContext value={gallery}>{children}</GalleryContext>
}

/** How often a picture already stands above this place of its text. Each carries its address as `data-picture`. */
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

/** Files that belong to a text, which it may name without an address. */
export const MarkdownAssetMapProvider = AssetMapContext

/** Turns what a text says of a picture into the address to load. */
export function useAssetUrlResolver(): (address: string) => string {
  const assets = useContext(AssetMapContext)
  return (address) => {
    const resolved = resolveImageSrc(address)
    return resolved === address ? (assets.get(assetMapKey(address) ?? '') ?? address) : resolved
  }
}
