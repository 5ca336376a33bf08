import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useRef, useState, type PointerEvent } from 'react'
import { LivePhotoBadge } from '@/media/images/LivePhotoBadge'
import { LivePhotoPlayer } from '@/media/viewer/LivePhotoPlayer'
import { cn } from '@/ui/cn'
import { DiaryImage } from './DiaryImage'
import { openDiaryPhotos, type DiaryPhoto } from './diaryPhotos'

/** A shorter movement still counts as a tap. */
const MOVED_PX = 8
const TURN_PX = 50

const ARROW_CLASS =
  'absolute top-1/2 grid size-9 -translate-y-1/2 place-items-center rounded-full bg-black/45 text-white'

/**
 * The touch area of a dot ends halfway to the next dot. With `TOUCH_AREA`, the areas would overlap, and the last dot
 * would get the taps on all others.
 */
const DOT_CLASS =
  "relative size-1.5 rounded-full bg-white after:absolute after:-inset-x-1 after:-inset-y-5 after:content-['']"

/** The photos of a diary, one at a time. Swiping or the arrows show the next one, and a tap opens the image viewer. */
export function DiaryPhotoGallery({ photos }: { photos: readonly DiaryPhoto[] }) {
  const [chosen, setChosen] = useState(0)
  const [isPlaying, setIsPlaying] = useState(false)
  const [offset, setOffset] = useState<number>()
  const start = useRef<number>(undefined)
  const hasMoved = useRef(false)
  const index = chosen < photos.length ? chosen : 0
  const count = photos.length
  const turn = (step: number) => setChosen((index + step + count) % count)

  const press = (event: PointerEvent) => {
    hasMoved.current = false
    if (count > 1 && event.isPrimary && event.button === 0) start.current = event.clientX
  }
  const move = (event: PointerEvent) => {
    if (start.current === undefined) return
    const way = event.clientX - start.current
    if (!hasMoved.current && Math.abs(way) <= MOVED_PX) return
    // From now on the photos follow the pointer, even when it leaves the gallery.
    if (!hasMoved.current) event.currentTarget.setPointerCapture(event.pointerId)
    hasMoved.current = true
    setOffset(way)
  }
  const release = (event: PointerEvent) => {
    if (start.current === undefined) return
    const way = event.clientX - start.current
    start.current = undefined
    setOffset(undefined)
    if (event.type === 'pointerup' && hasMoved.current && Math.abs(way) > TURN_PX) turn(way < 0 ? 1 : -1)
  }
  const tap = (at: number) => {
    if (hasMoved.current) return
    const { livePhotoVideo } = photos[at]!
    if (count === 1 && livePhotoVideo?.url) setIsPlaying(true)
    else void openDiaryPhotos(photos, at)
  }

  const live = isPlaying && photos[0]?.livePhotoVideo?.url
  return (
    <section
      aria-label={`照片，共 ${count} 张`}
      // The handlers are on the whole section, so that a swipe can also begin on an arrow.
      onPointerDown={press}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={release}
      className="relative aspect-square w-full touch-pan-y overflow-hidden bg-fill select-none tablet:aspect-2/1 tablet:rounded-card"
    >
      {live ? (
        <LivePhotoPlayer
          photo={photos[0]!.url}
          video={live}
          onEnded={() => setIsPlaying(false)}
          onError={() => setIsPlaying(false)}
        />
      ) : (
        <div
          className={cn('flex size-full', offset === undefined && 'duration-slide ease-out transition-transform')}
          style={{ transform: `translateX(calc(${-index * 100}% + ${offset ?? 0}px))` }}
        >
          {photos.map((photo, at) => (
            <button
              key={photo.id || at}
              type="button"
              aria-label={`查看图片 ${at + 1}`}
              // Only the visible photo can be focused with the keyboard.
              tabIndex={at === index ? 0 : -1}
              className="relative size-full shrink-0 cursor-zoom-in"
              onClick={() => tap(at)}
            >
              <DiaryImage
                imageId={photo.id}
                url={photo.url}
                smallUrl={photo.thumbnailUrl}
                alt={`图片 ${at + 1}`}
                draggable={false}
                className="size-full object-cover"
              />
              {photo.livePhotoVideo?.url && <LivePhotoBadge className="absolute top-3 left-3" />}
            </button>
          ))}
        </div>
      )}
      {count > 1 && (
        <>
          <button type="button" aria-label="上一张" className={cn(ARROW_CLASS, 'left-3')} onClick={() => turn(-1)}>
            <ChevronLeft size={20} />
          </button>
          <button type="button" aria-label="下一张" className={cn(ARROW_CLASS, 'right-3')} onClick={() => turn(1)}>
            <ChevronRight size={20} />
          </button>
          <span className="absolute top-3 right-3 rounded-full bg-black/55 px-2 text-xs text-white tabular-nums">
            {index + 1}/{count}
          </span>
          <div className="absolute inset-x-0 bottom-3 flex justify-center gap-2">
            {photos.map((photo, at) => (
              <button
                key={photo.id || at}
                type="button"
                aria-label={`第 ${at + 1} 张`}
                aria-current={at === index || undefined}
                className={cn(DOT_CLASS, at !== index && 'bg-white/45')}
                onClick={() => setChosen(at)}
              />
            ))}
          </div>
        </>
      )}
    </section>
  )
}
