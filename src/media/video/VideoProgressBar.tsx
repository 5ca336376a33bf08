/*
 * Turns pointer positions on a bar into times and draws the progress, the chapter dots and a
 * preview bubble. During a drag, `timeAt` stores the finger's position and the time goes out
 * through `onScrub`. Releasing ends the scrub first and then calls `onSeek` once. The stored
 * position also decides which chapter `nearestChapter` marks and where `FramePeek` places its
 * bubble.
 */
import { useRef, useState, type KeyboardEvent, type PointerEvent } from 'react'
import { clamp } from '@/core/clamp'
import { cn } from '@/ui/cn'
import { ossVideoFrameUrl } from './ossVideoFrameUrl'
import type { VideoChapter } from './videoChapters'
import { formatMediaClock } from './videoTexts'

interface VideoProgressBarProps {
  /** The URL of the video from which preview pictures are made. */
  source: string
  duration: number
  shownTime: number
  chapters: readonly VideoChapter[]
  /** Called with the time under the finger during a drag, and with undefined when it ends. */
  onScrub: (seconds: number | undefined) => void
  onSeek: (seconds: number) => void
}

/**
 * Measured in pixels, so the reach in time depends on the bar: at 300 pixels for 600 seconds, 18
 * pixels are 36 seconds.
 */
const SNAP_PX = 18
const STEP_SECONDS = 5
/**
 * Matches the classes `w-40` and `-ml-20` in `FramePeek` at a root font size of 16 pixels. They
 * must change together, or the arrow no longer points at the chapter.
 */
const BUBBLE_PX = 160
/** The smallest distance between the middle of the preview bubble and the ends of the bar. */
const EDGE_PX = 84
const ARROW_INSET_PX = 6

/** The bar on which the user taps or drags to seek. Near a chapter, a bubble shows its picture and title. */
export function VideoProgressBar(props: VideoProgressBarProps) {
  const { duration, shownTime, onScrub, onSeek } = props
  const bar = useRef<HTMLDivElement>(null)
  // Set during a drag only. The width is stored with `x` so that rendering can place the chapters
  // without measuring the bar again.
  const [finger, setFinger] = useState<{ x: number; width: number }>()
  const progress = duration > 0 ? (shownTime / duration) * 100 : 0
  // Chapters that start at or after the end are dropped, as their dots would lie at the end of the
  // bar or beyond. Without a duration there are none, which also avoids a division by zero.
  const chapters = duration > 0 ? props.chapters.filter(({ startSec }) => startSec < duration) : []

  // Also stores the finger's position, so it isn't a plain calculation. With the bar at 20, 300
  // pixels wide, and 600 seconds, a `clientX` of 95 gives x = 75 and 150 seconds. Positions
  // outside the bar count as its ends. Without a width or duration the result is undefined.
  const timeAt = ({ clientX }: PointerEvent): number | undefined => {
    const box = bar.current?.getBoundingClientRect()
    if (!box?.width || !duration) return undefined
    const x = clamp(clientX - box.left, 0, box.width)
    setFinger({ x, width: box.width })
    return (x / box.width) * duration
  }
  const move = (event: PointerEvent) => {
    // Pointer capture tells a drag from a mouse that merely hovers over the bar.
    if (event.currentTarget.hasPointerCapture(event.pointerId)) onScrub(timeAt(event))
  }
  // Captures the pointer first because `move` checks for it. The capture also keeps the events
  // coming when the finger leaves the bar.
  const press = (event: PointerEvent) => {
    event.currentTarget.setPointerCapture(event.pointerId)
    move(event)
  }
  // Can run twice for one drag, since losing the capture follows the release. The second run
  // changes nothing.
  const leave = () => {
    setFinger(undefined)
    onScrub(undefined)
  }
  // The time is read before `leave`, because `timeAt` sets the finger's position and `leave`
  // clears it. A cancelled pointer goes to `leave` directly and so never seeks.
  const release = (event: PointerEvent) => {
    const target = event.currentTarget.hasPointerCapture(event.pointerId) ? timeAt(event) : undefined
    leave()
    if (target !== undefined) onSeek(target)
  }
  // At 12 seconds the left arrow seeks to 7 and the right one to 17. Other keys give undefined and
  // keep their usual effect.
  const step = (event: KeyboardEvent) => {
    const target = { ArrowLeft: shownTime - STEP_SECONDS, ArrowRight: shownTime + STEP_SECONDS }[event.key]
    if (target === undefined) return
    event.preventDefault()
    onSeek(target)
  }
  // Affects just the larger dot and the bubble. Releasing still seeks to the time under the
  // finger, not to the start of the chapter.
  const marked = finger && nearestChapter(chapters, finger, duration)
  return (
    <div
      ref={bar}
      role="slider"
      tabIndex={0}
      aria-label="播放进度"
      aria-valuemin={0}
      aria-valuemax={Math.round(duration)}
      aria-valuenow={Math.round(shownTime)}
      aria-valuetext={formatMediaClock(shownTime)}
      onPointerDown={press}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={leave}
      onLostPointerCapture={leave}
      onKeyDown={step}
      className="relative flex h-6 min-w-0 flex-1 cursor-pointer touch-none items-center"
    >
      <span className="absolute inset-x-0 h-1 rounded-full bg-white/30" />
      <span className="absolute left-0 h-1 rounded-full bg-primary" style={{ width: `${progress}%` }} />
      {finger &&
        chapters.map((chapter) => (
          <span
            key={`${chapter.startSec} ${chapter.description}`}
            className={cn('absolute -ml-[3px] size-1.5 rounded-full bg-white', chapter === marked && 'scale-150')}
            style={{ left: `${(chapter.startSec / duration) * 100}%` }}
          />
        ))}
      <span className="absolute -ml-1.5 size-3 rounded-full bg-white" style={{ left: `${progress}%` }} />
      {finger && marked && (
        <FramePeek chapter={marked} at={(marked.startSec / duration) * finger.width} width={finger.width} {...props} />
      )}
    </div>
  )
}

/**
 * With 300 pixels for 600 seconds and the finger at 75, chapters at 130 and 160 seconds lie 10 and
 * 5 pixels away, so the second wins. One at 200 seconds is 25 pixels away and out of reach. On a
 * tie the later one in the list wins.
 */
function nearestChapter(
  chapters: readonly VideoChapter[],
  { x, width }: { x: number; width: number },
  duration: number,
): VideoChapter | undefined {
  const distance = ({ startSec }: VideoChapter) => Math.abs((startSec / duration) * width - x)
  return chapters.reduce<VideoChapter | undefined>(
    (nearest, chapter) =>
      distance(chapter) <= Math.min(SNAP_PX, nearest ? distance(nearest) : SNAP_PX) ? chapter : nearest,
    undefined,
  )
}

interface FramePeekProps {
  source: string
  chapter: VideoChapter
  at: number
  width: number
}

function FramePeek({ source, chapter, at, width }: FramePeekProps) {
  // Holds the address that failed, so the picture of the next chapter is still tried. The bubble
  // then shows the time and title without a picture.
  const [failed, setFailed] = useState<string>()
  const frame = ossVideoFrameUrl(source, chapter.startSec, 320)
  // Without an address for the frame there is no bubble at all, not even the title.
  if (!frame) return null
  // Keeps the bubble within the bar: on 300 pixels, a chapter at 20 puts the middle at 84. The
  // inner `Math.max` keeps the upper limit from falling below the lower one on a bar narrower than
  // 168 pixels.
  const middle = clamp(at, EDGE_PX, Math.max(EDGE_PX, width - EDGE_PX))
  // Moves the arrow back towards the chapter: 20 - 84 + 80 = 16 pixels from the left edge of the
  // bubble. The inset keeps it off the corners, so a chapter at 0 gives 6 instead of -4.
  const arrow = clamp(at - middle + BUBBLE_PX / 2, ARROW_INSET_PX, BUBBLE_PX - ARROW_INSET_PX)
  return (
    <span
      data-surface="raised"
      className="pointer-events-none absolute bottom-7 -ml-20 block w-40 rounded-inner text-left text-xs"
      style={{ left: middle }}
    >
      {failed !== frame && (
        <img
          src={frame}
          alt=""
          onError={() => setFailed(frame)}
          className="h-[90px] w-full rounded-t-inner object-cover"
        />
      )}
      <span className="block px-2.5 pt-1.5 pb-2">
        <span className="text-muted-foreground tabular-nums">{formatMediaClock(chapter.startSec)}</span>
        <span className="block truncate">{chapter.description}</span>
      </span>
      <span
        className="absolute -bottom-1 -ml-1 size-2 rotate-45 border-r border-b border-border bg-inherit"
        style={{ left: arrow }}
      />
    </span>
  )
}
