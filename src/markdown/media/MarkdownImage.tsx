import type { MouseEvent } from 'react'
import { truncateText } from '@/core/text/plainText'
import { InlineAudioPlayer } from '@/media/audio/InlineAudioPlayer'
import { ImagePlaceholder } from '@/media/images/ImagePlaceholder'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { openMarkdownImageGallery, useAssetUrlResolver, useMarkdownImageGallery } from './ImageGallery'
import { MarkdownVideo } from './MarkdownVideo'
import { isAudioUrl, parseMarkdownVideoSrc } from './mediaAddresses'

interface MarkdownImageProps {
  src: string
  alt?: string
}

/** A picture, video or sound in a text: all three are written like a picture. */
export function MarkdownImage({ src, alt = '' }: MarkdownImageProps) {
  const resolve = useAssetUrlResolver()
  const gallery = useMarkdownImageGallery()
  const { cleanSrc, isVideo } = parseMarkdownVideoSrc(src)
  const url = resolve(cleanSrc)
  if (isVideo) return <MarkdownVideo src={src} alt={alt} />
  if (!url) return null
  if (isAudioUrl(src)) return <InlineAudioPlayer src={url} label={alt || '音频'} className="w-full" />
  const open = (event: MouseEvent) => {
    event.preventDefault()
    event.stopPropagation()
    if (gallery) gallery.open(url, event.currentTarget)
    else openMarkdownImageGallery([], url)
  }
  return (
    <OfflineAwareImage
      src={url}
      alt={alt}
      data-picture={url}
      loading="lazy"
      className="my-2 max-h-80 min-h-[120px] max-w-full cursor-zoom-in rounded-inner object-contain"
      fallback={({ offline }) => <MarkdownImageFallback alt={alt} offline={offline} />}
      onClick={open}
    />
  )
}

export function MarkdownImageFallback({ alt = '', offline = false, className = '' }) {
  const hint = truncateText(alt.trim(), 20, '')
  const text = offline ? '离线未缓存' : '图片无法加载'
  return (
    <ImagePlaceholder size="block" offline={offline} label={hint ? `${text}：${hint}` : text} className={className} />
  )
}
