import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useEffect, useMemo, useRef, useState, type HTMLAttributes } from 'react'
import Lightbox, { type GenericSlide, type RenderSlideProps } from 'yet-another-react-lightbox'
import Zoom from 'yet-another-react-lightbox/plugins/zoom'
import 'yet-another-react-lightbox/styles.css'
import { useImageViewerStore, type ImageViewerState } from '@/core/navigation/imageViewerStore'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { warmMediaCache } from '@/localdata/files/mediaWarmup'
import { useOpenFile } from '@/media/private/useOpenFile'
import { getPortalRoot } from '@/ui/overlays/portalRoot'
import { LivePhotoPlayer } from './LivePhotoPlayer'
import { sharePictureOutside } from './pictureActions'
import { fitPicture, PictureSlide, turnSize, type Size } from './PictureSlide'
import { useFullSizeImage } from './useFullSizeImage'
import { useLivePhoto } from './useLivePhoto'
import { useMissingDetails } from './useMissingDetails'
import { useModalLayer } from './useModalLayer'
import { useMoreActions, type ViewerSheet } from './useMoreActions'
import { ROUND_BUTTON, ViewerActionBar } from './ViewerActionBar'
import { ViewerLayers } from './ViewerLayers'
import { VIEWER_PALETTE } from './viewerSheetProps'
import { ViewerSheets } from './ViewerSheets'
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
  /** Called after a picture was deleted or moved. */
  onDeleted?: () => void
}

/** At the largest zoom, a pixel of the picture is this many CSS pixels wide. */
const MAX_PIXEL_SCALE = 5

/** The app's full-screen viewer for pictures: swipe, zoom, rotate, and play live photos. */
export function ImageViewer(props: ImageViewerProps) {
  const { imageViewer, showImageControls, onToggleControls, onClose, hasMore, onLoadMore, onDeleted } = props
  const [opened, setOpened] = useState(imageViewer.index)
  const [index, setIndex] = useState(imageViewer.index)
  const [degrees, setDegrees] = useState(0)
  const [sizes, setSizes] = useState<Record<number, Size>>({})
  // If another picture is opened while the viewer is open, the viewer shows that one, without the old rotation.
  if (opened !== imageViewer.index) {
    setOpened(imageViewer.index)
    setIndex(imageViewer.index)
    setDegrees(0)
  }

  const urls = addresses(imageViewer)
  // Slides contain no URLs. Otherwise all slides would render again when a full picture replaces its thumbnail.
  const slides = useMemo(
    () => Array.from({ length: urls.length }, (_, place): PlaceInSet => ({ type: 'picture', place })),
    [urls.length],
  )
  const metadata = metadataAt(imageViewer, index)
  const livePhoto = useLivePhoto(metadata, index)
  const isDescribing = useMissingDetails(metadata, imageViewer.vaultMode)
  useFullSizeImage(index)
  useOpenFile(metadata.fileId, { isPrivate: imageViewer.vaultMode, onGone: onClose })
  useBackInterceptor(() => {
    onClose()
    return true
  })
  const room = getPortalRoot('image-viewer')
  useModalLayer(room, onClose)

  // A sheet is only shown for the picture for which it was opened. Otherwise "删除" could delete the next picture.
  const [sheet, setSheet] = useState<{ kind: ViewerSheet; index: number }>()
  const openSheet = sheet?.index === index ? sheet.kind : undefined
  const showSheet = (kind: ViewerSheet) => setSheet({ kind, index })
  const closeSheet = () => setSheet(undefined)
  const [isSharing, setSharing] = useState(false)
  const picture = { url: urls[index] ?? '', metadata, vaultMode: imageViewer.vaultMode }
  const shareOutside = async () => {
    setSharing(true)
    await sharePictureOutside(picture)
    setSharing(false)
  }
  const { fileId } = metadata
  const shownId = useRef<string>(undefined)
  useEffect(() => {
    shownId.current = fileId
    return () => {
      shownId.current = undefined
    }
  }, [fileId])
  const leave = () => {
    onDeleted?.()
    // The user may have moved on to another picture meanwhile. The viewer stays open for that one.
    if (shownId.current === fileId) onClose()
  }
  const { actions, download } = useMoreActions({ picture, openSheet: showSheet, onGone: leave })

  const view = (next: number) => {
    if (next !== index) {
      setIndex(next)
      setDegrees(0)
      setSheet(undefined)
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
        smallUrl={metadataAt(imageViewer, place).thumbnailSrc}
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
    const most = natural ? (natural.width * MAX_PIXEL_SCALE) / fitPicture(natural, room).width : 1
    // Rounded like the lightbox rounds its zoom. Otherwise a double tap at the largest zoom doesn't zoom out.
    return Number(most.toFixed(5))
  }

  const arrows = {
    opacity: showImageControls ? 1 : 0,
    pointerEvents: showImageControls ? ('auto' as const) : ('none' as const),
    transition: 'opacity 0.3s',
  }
  const hideArrow = slides.length < 2 ? () => null : undefined
  return (
    <>
      <Lightbox
        open
        close={onClose}
        index={index}
        slides={slides}
        portal={{ root: room, container: PORTAL }}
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
        labels={{
          Previous: '上一张',
          Next: '下一张',
          Lightbox: '图片查看器',
          'Photo gallery': '图片',
          '{index} of {total}': '第 {index} 张，共 {total} 张',
        }}
        styles={{
          root: { '--yarl__portal_zindex': 'var(--z-alert)', '--yarl__color_button': 'var(--foreground)' },
          container: { backgroundColor: 'rgb(0 0 0 / 0.95)' },
          navigationPrev: arrows,
          navigationNext: arrows,
        }}
        render={{
          buttonPrev: hideArrow,
          buttonNext: hideArrow,
          iconPrev: () => <Arrow icon={ChevronLeft} />,
          iconNext: () => <Arrow icon={ChevronRight} />,
          buttonZoom: () => null,
          slide: drawSlide,
          controls: () => (
            <ViewerLayers
              isShown={showImageControls}
              position={slides.length > 1 ? `${index + 1} / ${slides.length}` : ''}
              metadata={metadata}
              onShare={imageViewer.vaultMode ? undefined : () => showSheet('share')}
              isSharing={isSharing}
              onClose={onClose}
              isBarHidden={openSheet === 'more' || openSheet === 'details' || openSheet === 'edit'}
              actionBar={
                <ViewerActionBar
                  livePhoto={livePhoto}
                  actions={actions}
                  onTurn={() => setDegrees(degrees + 90)}
                  onDelete={() => showSheet('delete')}
                  onOpenMore={() => showSheet('more')}
                />
              }
            />
          ),
        }}
      />
      <ViewerSheets
        sheet={openSheet}
        picture={picture}
        actions={actions}
        isDescribing={isDescribing}
        onClose={closeSheet}
        onShareOutside={shareOutside}
        onDownload={download}
        onGone={leave}
      />
    </>
  )
}

/** Gives the viewer the same dark colours in every palette. */
const PORTAL: HTMLAttributes<HTMLDivElement> & Record<`data-${string}`, string> = {
  'data-palette-preview': VIEWER_PALETTE,
  'data-preview-glass': 'on',
}

const Arrow = ({ icon: Icon }: { icon: typeof ChevronLeft }) => (
  <span className={ROUND_BUTTON}>
    <Icon size={20} aria-hidden />
  </span>
)

/**
 * The viewer with the pictures in `useImageViewerStore`. Its controls are shown at first. If the user has hidden them,
 * scrolling or a press outside the picture shows them again.
 */
export function OpenImageViewer() {
  const { state, close, hasMore, onLoadMore, onDeleted } = useImageViewerStore()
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
        onDeleted={onDeleted}
      />
    )
  )
}
