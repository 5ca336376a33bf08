import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import Lightbox, { type GenericSlide, type RenderSlideProps } from 'yet-another-react-lightbox'
import Zoom from 'yet-another-react-lightbox/plugins/zoom'
import 'yet-another-react-lightbox/styles.css'
import { useImageViewerStore, type ImageViewerState } from '@/core/navigation/imageViewerStore'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { warmMediaCache } from '@/localdata/files/mediaWarmup'
import { LivePhotoPlayer } from './LivePhotoPlayer'
import { fitPicture, PictureSlide, turnSize, type Size } from './PictureSlide'
import { useFullSizeImage } from './useFullSizeImage'
import { useLivePhoto } from './useLivePhoto'
import { ViewerLayers } from './ViewerLayers'
import { addresses, isPlaceholder, metadataAt } from './viewerSlides'

interface PlaceInSet extends GenericSlide {
  type: 'picture'
  place: number
}
declare module 'yet-another-react-lightbox' {
  interface SlideTypes {
    picture: PlaceInSet
  }
}

interface ImageViewerProps {
  imageViewer: ImageViewerState
  showImageControls: boolean
  onToggleControls: () => void
  onClose: () => void
  hasMore: boolean
  onLoadMore?: () => void | Promise<void>
}

const PIXELS_AT_MOST = 5

/** The app's one viewer for pictures: swipe, zoom, turn, and let live photos move. */
export function ImageViewer(props: ImageViewerProps) {
  const { imageViewer, showImageControls, onToggleControls, onClose, hasMore, onLoadMore } = props
  const [opened, setOpened] = useState(imageViewer.index)
  const [index, setIndex] = useState(imageViewer.index)
  const [degrees, setDegrees] = useState(0)
  const [sizes, setSizes] = useState<Record<number, Size>>({})
  // Somebody opened other pictures in place of these.
  if (opened !== imageViewer.index) {
    setOpened(imageViewer.index)
    setIndex(imageViewer.index)
    setDegrees(0)
  }

  const urls = addresses(imageViewer)
  // The slides only say which place is theirs: another address in it neither moves nor redraws anything.
  const slides = useMemo(
    () => Array.from({ length: urls.length }, (_, place): PlaceInSet => ({ type: 'picture', place })),
    [urls.length],
  )
  const metadata = metadataAt(imageViewer, index)
  const livePhoto = useLivePhoto(metadata, index)
  useFullSizeImage(index)
  useBackInterceptor(() => {
    onClose()
    return true
  })
  useOwnPresses(onClose)

  const view = (next: number) => {
    if (next !== index) {
      setIndex(next)
      setDegrees(0)
      livePhoto.stop()
    }
    const url = urls[next]
    if (url && !imageViewer.vaultMode) void warmMediaCache(url)
    if (hasMore && next === urls.length - 1) void onLoadMore?.()
  }

  const drawSlide = ({ slide, offset, rect }: RenderSlideProps) => {
    if (slide.type !== 'picture') return null
    const { place } = slide
    const url = urls[place] ?? ''
    const isCurrent = offset === 0
    if (isCurrent && livePhoto.isPlaying && livePhoto.videoUrl)
      return (
        <LivePhotoPlayer photo={url} video={livePhoto.videoUrl} onEnded={livePhoto.stop} onError={livePhoto.fail} />
      )
    return (
      <PictureSlide
        url={url}
        room={rect}
        natural={sizes[place]}
        degrees={isCurrent ? degrees : 0}
        isPlaceholder={isPlaceholder(imageViewer, place)}
        onNaturalSize={(size) => setSizes((known) => ({ ...known, [place]: size }))}
        onTap={isCurrent ? onToggleControls : undefined}
      />
    )
  }

  const maxZoom = () => {
    const natural = sizes[index] && turnSize(sizes[index], degrees)
    const room = { width: innerWidth, height: innerHeight }
    return natural ? (natural.width * PIXELS_AT_MOST) / fitPicture(natural, room).width : 1
  }

  const arrows = {
    opacity: showImageControls ? 1 : 0,
    pointerEvents: showImageControls ? ('auto' as const) : ('none' as const),
    transition: 'opacity 0.3s',
  }
  const hideArrow = slides.length < 2 ? () => null : undefined
  return (
    <Lightbox
      open
      close={onClose}
      index={index}
      slides={slides}
      plugins={[Zoom]}
      on={{ view: ({ index: next }) => view(next) }}
      toolbar={{ buttons: [] }}
      controller={{ closeOnBackdropClick: true, closeOnPullDown: true, closeOnPullUp: true, closeOnEscape: false }}
      carousel={{ finite: slides.length < 2, padding: 0, spacing: 0 }}
      animation={{ swipe: 300, fade: 0 }}
      zoom={{
        supports: ['picture'],
        maxZoom,
        zoomInMultiplier: 1.5,
        doubleClickMaxStops: 3,
        keyboardMoveDistance: 50,
        wheelZoomDistanceFactor: 100,
        scrollToZoom: true,
        pinchZoomV4: true,
      }}
      labels={{ Previous: '上一张', Next: '下一张', Lightbox: '图片查看器', 'Photo gallery': '图片' }}
      styles={{
        root: { '--yarl__portal_zindex': 'var(--z-alert)' },
        container: { backgroundColor: 'rgb(0 0 0 / 0.95)' },
        navigationPrev: arrows,
        navigationNext: arrows,
      }}
      render={{
        buttonPrev: hideArrow,
        buttonNext: hideArrow,
        buttonZoom: () => null,
        slide: drawSlide,
        controls: () => (
          <ViewerLayers
            isShown={showImageControls}
            position={slides.length > 1 ? `${index + 1} / ${slides.length}` : ''}
            metadata={metadata}
            livePhoto={livePhoto}
            onTurn={() => setDegrees(degrees + 90)}
            onClose={onClose}
          />
        ),
      }}
    />
  )
}

/** Escape closes the pictures alone, and no dialog below takes a press on them for one beside itself. */
function useOwnPresses(onClose: () => void): void {
  const close = useEffectEvent(onClose)
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return
      event.stopImmediatePropagation()
      close()
    }
    const keep = (event: Event) => event.stopPropagation()
    window.addEventListener('keydown', onKeyDown, true)
    document.body.addEventListener('pointerdown', keep)
    return () => {
      window.removeEventListener('keydown', onKeyDown, true)
      document.body.removeEventListener('pointerdown', keep)
    }
  }, [])
}

/** Opens with its controls, and shows them again on every touch that is not meant for the picture. */
export function OpenImageViewer() {
  const { state, close, hasMore, onLoadMore } = useImageViewerStore()
  const [showControls, setShowControls] = useState(true)

  useEffect(() => {
    const show = () => setShowControls(true)
    const press = ({ target }: PointerEvent) => {
      if (!(target instanceof Element && target.closest('[data-viewer-picture]'))) show()
    }
    window.addEventListener('wheel', show, { passive: true })
    window.addEventListener('pointerdown', press, true)
    return () => {
      window.removeEventListener('wheel', show)
      window.removeEventListener('pointerdown', press, true)
    }
  }, [])

  return (
    state && (
      <ImageViewer
        imageViewer={state}
        showImageControls={showControls}
        onToggleControls={() => setShowControls(!showControls)}
        onClose={close}
        hasMore={hasMore}
        onLoadMore={onLoadMore}
      />
    )
  )
}
