import { useAssetUrlResolver, useMarkdownImageGallery } from '@/markdown/media/ImageGallery'
import { MarkdownImage, MarkdownImageFallback } from '@/markdown/media/MarkdownImage'
import { parseMarkdownVideoSrc } from '@/markdown/media/mediaAddresses'
import { MediaStrip } from '@/media/images/MediaStrip'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import type { MarkdownImageRef } from './splitMarkdown'

/** Pictures without text around them. Several are shown in one strip, unless there is a video among them. */
export function MarkdownPictures({ pictures }: { pictures: readonly MarkdownImageRef[] }) {
  const isStrip = pictures.length > 1 && !pictures.some(({ src }) => parseMarkdownVideoSrc(src).isVideo)
  if (isStrip)
    return (
      <MediaStrip className="my-2">
        {pictures.map((picture, index) => (
          <StripPicture key={index} {...picture} />
        ))}
      </MediaStrip>
    )
  return pictures.map(({ src, alt }, index) => <MarkdownImage key={index} src={src} alt={alt} />)
}

function StripPicture({ src, alt }: MarkdownImageRef) {
  const gallery = useMarkdownImageGallery()
  const url = useAssetUrlResolver()(parseMarkdownVideoSrc(src).cleanSrc)
  return (
    <OfflineAwareImage
      src={url}
      alt={alt}
      data-picture={url}
      loading="lazy"
      className="h-48 min-w-24 shrink-0 cursor-zoom-in rounded-inner object-cover"
      fallback={({ offline }) => (
        <MarkdownImageFallback alt={alt} offline={offline} className="my-0 h-48 w-40 shrink-0" />
      )}
      onClick={(event) => {
        event.stopPropagation()
        gallery?.open(url, event.currentTarget)
      }}
    />
  )
}
