import { CircleDot, Clock, LoaderCircle, MapPin, RotateCw, X } from 'lucide-react'
import type { ReactNode, SyntheticEvent } from 'react'
import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { formatDateTimeWithSeconds } from '@/core/text/dateTexts'
import { cn } from '@/ui/cn'
import type { useLivePhoto } from './useLivePhoto'

interface ViewerLayersProps {
  isShown: boolean
  position: string
  metadata: ImageViewerMetadata
  livePhoto: ReturnType<typeof useLivePhoto>
  onTurn: () => void
  onClose: () => void
}

/** What is pressed here neither swipes, nor zooms, nor closes the picture below. */
const keep = (event: SyntheticEvent) => event.stopPropagation()
const OWN_EVENTS = { onPointerDown: keep, onTouchStart: keep, onWheel: keep, onClick: keep }

const BUTTON = 'flex min-h-touch min-w-touch items-center justify-center rounded-full text-white'

/** Everything that lies over the pictures. It fades away to leave them alone. */
export function ViewerLayers({ isShown, position, metadata, livePhoto, onTurn, onClose }: ViewerLayersProps) {
  const { shotAt, locationName } = metadata
  const layer = cn('absolute transition-opacity duration-300', !isShown && 'opacity-0 *:pointer-events-none')
  return (
    <>
      {(shotAt || locationName) && (
        <div
          className={cn(
            layer,
            'pointer-events-none top-[calc(var(--safe-area-top)+4px)] left-4 flex flex-col items-start gap-1 text-xs text-white',
          )}
        >
          {shotAt && <Line icon={<Clock size={12} aria-hidden />}>{formatDateTimeWithSeconds(shotAt)}</Line>}
          {locationName && <Line icon={<MapPin size={12} aria-hidden />}>{locationName}</Line>}
        </div>
      )}
      <div
        {...OWN_EVENTS}
        data-image-viewer-top-actions
        className={cn(layer, 'top-[calc(var(--safe-area-top)+12px)] right-3')}
      >
        <button type="button" aria-label="关闭图片查看器" onClick={onClose} className={cn(BUTTON, 'bg-black/40')}>
          <X size={20} aria-hidden />
        </button>
      </div>
      {position && (
        <p
          data-image-viewer-counter
          className={cn(
            layer,
            'pointer-events-none bottom-[calc(var(--safe-area-bottom)+96px)] left-1/2 -translate-x-1/2 rounded-full bg-black/50 px-3 text-sm text-white tabular-nums',
          )}
        >
          {position}
        </p>
      )}
      <div
        {...OWN_EVENTS}
        className={cn(layer, 'inset-x-0 bottom-[calc(var(--safe-area-bottom)+24px)] flex justify-center')}
      >
        <div className="flex items-center gap-1 rounded-full bg-black/50 px-2 text-sm">
          <button type="button" onClick={onTurn} className={cn(BUTTON, 'gap-1.5 px-3')}>
            <RotateCw size={18} aria-hidden />
            旋转
          </button>
          {livePhoto.exists && <LivePhotoButton {...livePhoto} />}
        </div>
      </div>
    </>
  )
}

const Line = ({ icon, children }: { icon: ReactNode; children: ReactNode }) => (
  <span className="flex items-center gap-1 rounded-full bg-black/50 px-2 py-0.5">
    {icon}
    <span className="max-w-[55vw] truncate">{children}</span>
  </span>
)

function LivePhotoButton({ isPlaying, isLoading, toggle }: ReturnType<typeof useLivePhoto>) {
  const name = isLoading ? '正在加载动态照片' : isPlaying ? '停止播放动态照片' : '播放动态照片'
  const Icon = isLoading ? LoaderCircle : CircleDot
  return (
    <button
      type="button"
      aria-label={name}
      aria-pressed={isPlaying}
      disabled={isLoading}
      onClick={toggle}
      className={cn(BUTTON, 'gap-1.5 px-3')}
    >
      <Icon size={18} aria-hidden className={cn(isLoading && 'animate-spin')} />
      {isLoading ? '解密中' : '动态照片'}
    </button>
  )
}
