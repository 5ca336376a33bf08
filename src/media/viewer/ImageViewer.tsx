import { useEffect, useState, type CSSProperties } from 'react'
import Lightbox from 'yet-another-react-lightbox'
import Zoom from 'yet-another-react-lightbox/plugins/zoom'
import 'yet-another-react-lightbox/styles.css'
import { isCorsMediaHost } from '@/core/base/corsMedia'
import { useBackInterceptor } from '@/core/base/useBackInterceptor'
import { useImageViewerStore, type ImageViewerState } from '@/core/navigation/imageViewerStore'
import { warmMediaCache } from '@/localdata/files/mediaWarmup'
import { applyImageErrorFallback } from '../images/applyImageErrorFallback'
import { LivePhotoPlayer } from './LivePhotoPlayer'
import { useFullSizeImage } from './useFullSizeImage'
import { useLivePhoto } from './useLivePhoto'
import { ViewerLayers } from './ViewerLayers'
import { addressAt, metadataAt, viewerSlides, type ViewerSlide } from './viewerSlides'

interface ImageViewerProps {
  imageViewer: ImageViewerState
  showImageControls: boolean
  onToggleControls: () => void
  onClose: () => void
  hasMore: boolean
  onLoadMore?: () => void | Promise<void>
}

/** The box is the same for a small and a whole picture, so that only the sharpness changes. */
function imageStyle({ turn, isPlaceholder }: ViewerSlide): CSSProperties {
  const isUpright = turn % 180 === 0
  return {
    width: isUpright ? '100%' : 'auto',
    height: isUpright ? '100%' : 'auto',
    maxWidth: isUpright ? '100%' : '100vh',
    maxHeight: isUpright ? '100%' : '100vw',
    objectFit: 'contain',
    transform: turn ? `rotate(${turn}deg)` : undefined,
    filter: isPlaceholder ? 'blur(18px)' : undefined,
    transition: 'transform 0.3s ease, filter 0.22s ease-out',
  }
}

const imageProps = (slide: ViewerSlide) => ({
  crossOrigin: isCorsMediaHost(slide.src) ? ('anonymous' as const) : undefined,
  onError: applyImageErrorFallback,
  style: imageStyle(slide),
})

/** The app's one viewer for pictures: swipe, zoom, turn, and let live photos move. */
export function ImageViewer(props: ImageViewerProps) {
  const { imageViewer, showImageControls, onToggleControls, onClose, hasMore, onLoadMore } = props
  const [opened, setOpened] = useState(imageViewer.index)
  const [index, setIndex] = useState(imageViewer.index)
  // Somebody opened other pictures in place of these.
  if (opened !== imageViewer.index) {
    setOpened(imageViewer.index)
    setIndex(imageViewer.index)
  }
  const [turn, setTurn] = useState({ slide: -1, degrees: 0 })
  const degrees = turn.slide === index ? turn.degrees : 0

  const slides = viewerSlides(imageViewer, index, degrees)
  const metadata = metadataAt(imageViewer, index)
  const livePhoto = useLivePhoto(metadata, index)
  useFullSizeImage(index)
  useBackInterceptor(() => {
    onClose()
    return true
  })
  useEffect(() => {
    const press = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') onClose()
    }
    document.addEventListener('keydown', press)
    return () => document.removeEventListener('keydown', press)
  }, [onClose])

  const view = (next: number) => {
    setIndex(next)
    const url = addressAt(imageViewer, next)
    if (url && !imageViewer.vaultMode) void warmMediaCache(url)
    if (hasMore && imageViewer.urls && next === imageViewer.urls.length - 1) void onLoadMore?.()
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
      on={{ view: ({ index: next }) => view(next), click: onToggleControls }}
      toolbar={{ buttons: [] }}
      controller={{ closeOnBackdropClick: true, closeOnPullDown: true, closeOnPullUp: true }}
      carousel={{ finite: false, padding: 0, spacing: 0, imageProps: (slide) => imageProps(slide as ViewerSlide) }}
      animation={{ swipe: 300, fade: 0 }}
      zoom={{
        maxZoomPixelRatio: 5,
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
        slide: ({ slide, offset }) =>
          offset === 0 && livePhoto.isPlaying && livePhoto.videoUrl ? (
            <LivePhotoPlayer photo={(slide as ViewerSlide).src} video={livePhoto.videoUrl} onEnded={livePhoto.stop} />
          ) : undefined,
        controls: () => (
          <ViewerLayers
            isShown={showImageControls}
            position={slides.length > 1 ? `${index + 1} / ${slides.length}` : ''}
            metadata={metadata}
            livePhoto={livePhoto}
            onTurn={() => setTurn({ slide: index, degrees: degrees + 90 })}
            onClose={onClose}
          />
        ),
      }}
    />
  )
}

/** Opens with its controls, and shows them again on every touch that is not meant for the picture. */
export function OpenImageViewer() {
  const { state, close, hasMore, onLoadMore } = useImageViewerStore()
  const [showControls, setShowControls] = useState(true)

  useEffect(() => {
    const show = () => setShowControls(true)
    const press = ({ target }: PointerEvent) => {
      if (!(target instanceof Element && target.closest('.yarl__slide_image'))) show()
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
