import { Clock, MapPin, Share2, X, type LucideIcon } from 'lucide-react'
import type { ReactNode, SyntheticEvent } from 'react'
import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { formatDateTimeWithSeconds } from '@/core/text/dateTexts'
import { cn } from '@/ui/cn'
import { ROUND_BUTTON } from './ViewerActionBar'

interface ViewerLayersProps {
  isShown: boolean
  position: string
  metadata: ImageViewerMetadata
  onShare?: () => void
  isSharing: boolean
  onClose: () => void
  actionBar: ReactNode
  /** Hidden while a sheet covers it. The bar stays mounted, so that its button can get the focus back. */
  isBarHidden: boolean
}

/** Presses on the controls must not swipe, zoom or close the picture below them. */
const keep = (event: SyntheticEvent) => event.stopPropagation()
const OWN_EVENTS = { onPointerDown: keep, onTouchStart: keep, onWheel: keep, onClick: keep }

/** Places the upper controls below the notch and the offline notice. */
const TOP = 'top-[calc(var(--safe-area-top)+var(--offline-strip-height,0px))]'

const SHADE = 'pointer-events-none inset-x-0'

/** The controls and texts above the picture. They fade out unless `isShown`. */
export function ViewerLayers(props: ViewerLayersProps) {
  const { isShown, position, metadata, onShare, isSharing, onClose, actionBar, isBarHidden } = props
  const { shotAt, locationName } = metadata
  const layer = cn(
    'absolute transition-opacity duration-300',
    !isShown && 'pointer-events-none opacity-0 [&_*]:pointer-events-none',
  )
  return (
    <>
      <div aria-hidden className={cn(layer, SHADE, 'top-0 h-32 bg-linear-to-b from-black/50')} />
      <div aria-hidden className={cn(layer, SHADE, 'bottom-0 h-52 bg-linear-to-t from-black/70')} />
      {(shotAt || locationName) && (
        <div
          className={cn(
            layer,
            TOP,
            'pointer-events-none left-4 grid gap-0.5 pt-3 text-xs [text-shadow:0_0_4px_rgb(0_0_0/.7)] tablet:left-6',
          )}
        >
          {shotAt && <Line icon={Clock}>{formatDateTimeWithSeconds(shotAt)}</Line>}
          {locationName && <Line icon={MapPin}>{locationName}</Line>}
        </div>
      )}
      <div
        {...OWN_EVENTS}
        data-image-viewer-top-actions
        className={cn(layer, TOP, 'right-3 flex gap-3 pt-3 tablet:right-5')}
      >
        {onShare && (
          <button type="button" aria-label="分享图片" disabled={isSharing} onClick={onShare} className={ROUND_BUTTON}>
            <Share2 size={20} aria-hidden />
          </button>
        )}
        <button type="button" aria-label="关闭图片查看器" onClick={onClose} className={ROUND_BUTTON}>
          <X size={20} aria-hidden />
        </button>
      </div>
      {position && !isBarHidden && (
        <p
          data-image-viewer-counter
          className={cn(
            layer,
            'pointer-events-none bottom-[calc(var(--safe-area-bottom)+96px)] left-1/2 -translate-x-1/2 rounded-full bg-muted/80 px-2.5 text-xs leading-6 tabular-nums',
          )}
        >
          {position}
        </p>
      )}
      <div
        {...OWN_EVENTS}
        data-image-viewer-action-bar
        className={cn(layer, 'inset-x-0 bottom-[calc(var(--safe-area-bottom)+20px)] px-3', isBarHidden && 'invisible')}
      >
        {actionBar}
      </div>
    </>
  )
}

const Line = ({ icon: Icon, children }: { icon: LucideIcon; children: ReactNode }) => (
  <span className="flex items-center gap-1.5 tabular-nums">
    <Icon size={16} aria-hidden className="shrink-0" />
    <span className="max-w-[55vw] truncate">{children}</span>
  </span>
)
