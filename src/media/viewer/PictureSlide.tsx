import { useRef, type SyntheticEvent } from 'react'
import { imageErrorNotice } from '@/media/images/imageErrorNotice'
import { useImageSource } from '@/media/images/useImageSource'
import { cn } from '@/ui/cn'
import { Spinner } from '@/ui/page/Spinner'

export interface Size {
  width: number
  height: number
}

/** Scales a picture to fit `room`, small ones too, so that a thumbnail and the full picture fill the same box. */
export function fitPicture({ width, height }: Size, room: Size): Size {
  const scale = Math.min(room.width / width, room.height / height)
  return { width: width * scale, height: height * scale }
}

export const turnSize = ({ width, height }: Size, degrees: number): Size =>
  degrees % 180 ? { width: height, height: width } : { width, height }

interface PictureSlideProps {
  url: string
  /** The thumbnail, shown while the full picture loads or if it can't be loaded, for example offline. */
  smallUrl?: string
  room: Size
  /** The picture's own size, once it is known. */
  natural?: Size
  degrees: number
  isPlaceholder: boolean
  onNaturalSize: (size: Size) => void
  onTap?: () => void
}

/** If the finger has moved further than this, it was a swipe and not a tap. */
const TAP_PX = 8

/** The largest size of the error notice, whose text would otherwise fill a wide screen. */
const NOTICE_PX = 480

export function PictureSlide(props: PictureSlideProps) {
  const { url, smallUrl = '', natural, degrees, isPlaceholder, onNaturalSize, onTap } = props
  const pressedAt = useRef({ x: 0, y: 0 })
  // Offline, the copy cached on the device is used.
  const whole = useImageSource(url)
  // The thumbnail is usually cached, because the user has tapped it. It is shown until the full picture has loaded.
  const hasSmall = Boolean(smallUrl) && smallUrl !== url
  const isWaiting = !whole.hasLoaded && hasSmall
  const small = useImageSource(isWaiting ? smallUrl : '')
  const source = whole.hasFailed && hasSmall ? small : whole
  const { url: shown, hasFailed, isOffline, isReadable, markLoaded, tryNext } = source
  const room = hasFailed
    ? { width: Math.min(props.room.width, NOTICE_PX), height: Math.min(props.room.height, NOTICE_PX) }
    : props.room
  const box = natural && fitPicture(natural, room)
  const turnedBox = natural && fitPicture(turnSize(natural, degrees), room)
  const scale = box && turnedBox ? turnSize(turnedBox, degrees).width / box.width : 1

  const look = {
    style: { ...box, transform: `translate(-50%, -50%) rotate(${degrees}deg) scale(${scale})` },
    className: cn(
      'pointer-events-auto absolute top-1/2 left-1/2 max-w-none select-none',
      '[transition:transform_.3s_ease,filter_.22s_ease-out] motion-reduce:transition-none',
      isPlaceholder && 'blur-[18px]',
      !natural && 'opacity-0',
    ),
  }
  const onLoad = ({ currentTarget: { naturalWidth, naturalHeight } }: SyntheticEvent<HTMLImageElement>) => {
    if (!hasFailed) markLoaded()
    // SVG pictures may have no size of their own, so they fill the available space.
    onNaturalSize({ width: naturalWidth || room.width, height: naturalHeight || room.height })
  }
  return (
    // The zoom plugin measures this box, so it must have the size that the picture has on the screen.
    <div
      style={turnedBox ?? room}
      className="pointer-events-none relative flex shrink-0 items-center justify-center text-white"
    >
      {!natural && <Spinner />}
      {isWaiting && source === whole && small.url && (
        <img
          src={small.url}
          crossOrigin={small.isReadable ? 'anonymous' : undefined}
          alt=""
          draggable={false}
          onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) =>
            natural || !width || onNaturalSize({ width, height })
          }
          onError={() => void small.tryNext()}
          {...look}
        />
      )}
      <img
        src={hasFailed ? imageErrorNotice(isOffline) : (shown ?? undefined)}
        crossOrigin={isReadable ? 'anonymous' : undefined}
        alt=""
        draggable={false}
        data-viewer-picture={onTap ? '' : undefined}
        onLoad={onLoad}
        onError={() => void (hasFailed || tryNext())}
        onPointerDown={({ clientX, clientY }) => {
          pressedAt.current = { x: clientX, y: clientY }
        }}
        onClick={({ clientX, clientY }) => {
          const { x, y } = pressedAt.current
          if (Math.hypot(clientX - x, clientY - y) < TAP_PX) onTap?.()
        }}
        style={look.style}
        // On light grey both black and white parts of a transparent picture are visible.
        className={cn(look.className, source.hasLoaded && 'bg-white/60')}
      />
    </div>
  )
}
