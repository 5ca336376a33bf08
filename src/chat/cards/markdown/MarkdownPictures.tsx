import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { useAssetUrlResolver, useMarkdownImageGallery } from '@/media/markdown/ImageGallery'
import { MarkdownImage, MarkdownImageFallback } from '@/media/markdown/MarkdownImage'
import { parseMarkdownVideoSrc } from '@/media/markdown/mediaAddresses'
import type { MarkdownImageRef } from './splitMarkdown'

/** Pictures that stand by themselves: several share one strip, unless a film is among them. */
export function MarkdownPictures({ pictures }: { pictures: readonly MarkdownImageRef[] }) {
  const isStrip = pictures.length > 1 && !pictures.some(({ src }) => parseMarkdownVideoSrc(src).isVideo)
  if (isStrip) return <MarkdownImageGroup images={pictures} />
  return pictures.map(({ src, alt }, index) => <MarkdownImage key={index} src={src} alt={alt} />)
}

const SCROLL_STEP = 464

function MarkdownImageGroup({ images }: { images: readonly MarkdownImageRef[] }) {
  const strip = useRef<HTMLDivElement>(null)
  const [edges, setEdges] = useState({ canGoBack: false, canGoOn: images.length > 1 })
  const gallery = useMarkdownImageGallery()
  const resolve = useAssetUrlResolver()

  useEffect(() => {
    const element = strip.current!
    const measure = () => {
      const { scrollLeft, clientWidth, scrollWidth } = element
      setEdges({ canGoBack: scrollLeft > 4, canGoOn: scrollWidth - clientWidth - scrollLeft > 4 })
    }
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    element.addEventListener('scroll', measure, { passive: true })
    return () => {
      observer.disconnect()
      element.removeEventListener('scroll', measure)
    }
  }, [images.length])

  const scroll = (direction: number) => strip.current!.scrollBy({ left: direction * SCROLL_STEP, behavior: 'smooth' })
  return (
    <div className="relative my-2">
      <div ref={strip} className="md-strip flex gap-3 overflow-x-auto">
        {images.map(({ src, alt }, index) => {
          const url = resolve(parseMarkdownVideoSrc(src).cleanSrc)
          return (
            <OfflineAwareImage
              key={index}
              src={url}
              alt={alt}
              loading="lazy"
              className="h-48 min-w-24 shrink-0 cursor-zoom-in rounded-inner object-cover"
              fallback={({ offline }) => (
                <MarkdownImageFallback alt={alt} offline={offline} className="my-0 h-48 w-40 shrink-0" />
              )}
              onClick={(event) => {
                event.stopPropagation()
                gallery?.open(url)
              }}
            />
          )
        })}
      </div>
      {edges.canGoBack && (
        <StripButton label="上一组图片" side="left-2" icon={ChevronLeft} onClick={() => scroll(-1)} />
      )}
      {edges.canGoOn && <StripButton label="下一组图片" side="right-2" icon={ChevronRight} onClick={() => scroll(1)} />}
    </div>
  )
}

interface StripButtonProps {
  label: string
  side: string
  icon: typeof ChevronLeft
  onClick: () => void
}

function StripButton({ label, side, icon: Icon, onClick }: StripButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      data-surface="overlay"
      className={`absolute top-1/2 ${side} flex size-9 -translate-y-1/2 items-center justify-center rounded-full`}
      onClick={(event) => {
        event.stopPropagation()
        onClick()
      }}
    >
      <Icon size={20} />
    </button>
  )
}
