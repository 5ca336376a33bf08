/*
 * Turns pointer and key input on a film strip into changes of the selection, the view and the
 * playing position, and draws these as percentages of the track's width. A press decides which
 * gesture begins, moves carry it out, and lifting the finger ends it. The gesture and the fingers
 * are kept in refs, because nothing drawn depends on them. The lasting values live in the clip
 * object, which the thin bar below the track shares.
 */
import { useRef, type KeyboardEvent, type PointerEvent } from 'react'
import { clamp } from '@/core/clamp'
import { formatClipTime, panView, shortestView, type View } from './clipView'
import { useFilmStrip } from './filmStrip'
import type { ClipTrim } from './useClipTrim'

/**
 * Pan and pinch keep the view from the moment the gesture began. Moves are computed from that
 * view, so that small steps don't add up to an error.
 */
type Gesture =
  | { kind: 'start' }
  | { kind: 'end' }
  | { kind: 'pan'; x: number; view: View; hasMoved: boolean }
  | { kind: 'pinch'; distance: number; view: View; time: number }

const TAP_PX = 4
const NUDGE = 0.1

/** The user drags the handles to change the selection, drags the track to scroll, pinches to zoom, and taps to seek. */
export function ClipTimeline({ clip }: { clip: ClipTrim }) {
  const { trim, time, seek, pause, setView, moveTo } = clip
  const { duration, range, view, sourceUrl } = trim
  const frames = useFilmStrip(sourceUrl, duration, view)
  const track = useRef<HTMLDivElement>(null)
  // The horizontal position of each finger that is down, by pointer id. A Map keeps the order of
  // insertion, so the first two entries are the pinching fingers.
  const fingers = useRef(new Map<number, number>())
  const gesture = useRef<Gesture>(undefined)

  // Position in percent of the track. Times outside the view are held at its edge: in a view from
  // 10 to 20, second 15 gives 50 and second 25 gives 100.
  const placeOf = (seconds: number) => (view.span ? clamp((seconds - view.start) / view.span, 0, 1) * 100 : 0)
  const shareAt = (x: number) => {
    const box = track.current!.getBoundingClientRect()
    return (x - box.left) / box.width
  }
  // A finger beyond the edge gives a time outside the view, limited only by the video: a share of
  // 1.1 in a view from 10 to 20 gives 21.
  const timeAt = (x: number) => clamp(view.start + shareAt(x) * view.span, 0, duration)

  const press = (event: PointerEvent<HTMLElement>, kind?: 'start' | 'end') => {
    if (!duration) return
    // Without this, pressing a handle would also reach the track's own listener, which would
    // replace the gesture with a pan.
    event.stopPropagation()
    pause()
    track.current!.setPointerCapture(event.pointerId)
    fingers.current.set(event.pointerId, event.clientX)
    const [first, second] = [...fingers.current.values()]
    if (second !== undefined) {
      const distance = Math.max(1, Math.abs(first! - second))
      gesture.current = { kind: 'pinch', distance, view, time: timeAt((first! + second) / 2) }
    } else gesture.current = kind ? { kind } : { kind: 'pan', x: event.clientX, view, hasMoved: false }
  }

  const move = ({ pointerId, clientX }: PointerEvent) => {
    const now = gesture.current
    if (!now || !fingers.current.has(pointerId)) return
    fingers.current.set(pointerId, clientX)
    if (now.kind === 'pinch') {
      const [first, second] = [...fingers.current.values()] as [number, number]
      const distance = Math.max(1, Math.abs(first - second))
      // The span shrinks as the fingers part: from 100 to 200 pixels, 20 seconds become 10. The
      // distance is at least 1, so there is no division by zero.
      const span = clamp((now.view.span * now.distance) / distance, shortestView(duration), duration)
      // Keeps the moment that was between the fingers under their current centre, as far as the
      // ends of the video allow.
      setView(() => panView({ start: 0, span }, now.time - shareAt((first + second) / 2) * span, duration))
    } else if (now.kind !== 'pan') moveTo(now.kind, timeAt(clientX))
    else {
      const way = clientX - now.x
      // Stays true once set. Otherwise a drag that returns to its starting point would seek like a
      // tap.
      now.hasMoved ||= Math.abs(way) > TAP_PX
      // If the whole video is visible there is nothing to scroll, so dragging seeks.
      if (view.span >= duration) seek(timeAt(clientX))
      else
        setView(() => {
          const { width } = track.current!.getBoundingClientRect()
          // Dragging to the right shows earlier moments: 30 of 300 pixels in a view of 10 seconds
          // move its start back by 1 second.
          return panView(now.view, now.view.start - (way / width) * now.view.span, duration)
        })
    }
  }

  const lift = ({ pointerId, clientX }: PointerEvent) => {
    const now = gesture.current
    if (!fingers.current.delete(pointerId) || fingers.current.size) {
      // After a pinch, the finger that stays down does nothing until another press begins a new
      // gesture.
      if (now?.kind === 'pinch') gesture.current = undefined
      return
    }
    if (now?.kind === 'pan' && !now.hasMoved) seek(timeAt(clientX))
    gesture.current = undefined
  }

  const grip = (kind: 'start' | 'end') => {
    const nudge = (event: KeyboardEvent) => {
      const step = { ArrowLeft: -NUDGE, ArrowDown: -NUDGE, ArrowRight: NUDGE, ArrowUp: NUDGE }[event.key]
      if (!step) return
      event.preventDefault()
      moveTo(kind, range[kind] + step)
    }
    return (
      <div
        role="slider"
        tabIndex={0}
        aria-label={kind === 'start' ? '起点' : '终点'}
        aria-valuemin={0}
        aria-valuemax={duration}
        aria-valuenow={Number(range[kind].toFixed(2))}
        aria-valuetext={formatClipTime(range[kind])}
        onPointerDown={(event) => press(event, kind)}
        onKeyDown={nudge}
        className="absolute inset-y-0 w-3.5 -translate-x-1/2 cursor-ew-resize rounded-[.25rem] bg-primary after:absolute after:-inset-x-4 after:inset-y-0"
        style={{ left: `${placeOf(range[kind])}%` }}
      />
    )
  }
  const [from, to] = [placeOf(range.start), placeOf(range.end)]
  return (
    <div className="grid gap-2 px-2">
      <div
        ref={track}
        onPointerDown={press}
        onPointerMove={move}
        onPointerUp={lift}
        onPointerCancel={lift}
        className="relative h-16 touch-none rounded-inner bg-linear-to-r from-fill to-fill-hover select-none"
      >
        <div className="absolute inset-0 flex overflow-hidden rounded-inner">
          {frames.map((frame, at) => (
            // The frames have fixed positions, so the index is a stable key.
            <img key={at} src={frame} alt="" draggable={false} className="h-full min-w-0 flex-1 basis-0 object-cover" />
          ))}
          <i className="absolute inset-y-0 left-0 bg-black/60" style={{ width: `${from}%` }} />
          <i className="absolute inset-y-0 right-0 bg-black/60" style={{ width: `${100 - to}%` }} />
        </div>
        <i
          aria-hidden
          className="pointer-events-none absolute inset-y-0 border-y-2 border-primary"
          style={{ left: `${from}%`, width: `${to - from}%` }}
        />
        <i
          aria-hidden
          className="pointer-events-none absolute inset-y-0 w-0.5 -translate-x-1/2 bg-white shadow-raised"
          style={{ left: `${placeOf(time)}%` }}
        />
        {grip('start')}
        {grip('end')}
      </div>
      <ClipOverview clip={clip} />
    </div>
  )
}

/** A thin bar for the whole video, with the selection and the part that is visible in the timeline. */
function ClipOverview({ clip: { trim, setView } }: { clip: ClipTrim }) {
  const { duration, range, view } = trim
  const share = (seconds: number) => (duration ? (seconds / duration) * 100 : 0)
  const isWhole = view.span >= duration
  const centre = (event: PointerEvent<HTMLElement>) => {
    const box = event.currentTarget.getBoundingClientRect()
    // The view is centred on this moment. Halfway along a video of 60 seconds, a view of 10
    // seconds starts at 25.
    const time = ((event.clientX - box.left) / box.width) * duration
    setView((now) => panView(now, time - now.span / 2, duration))
  }
  return (
    <div
      aria-hidden
      onPointerDown={(event) => {
        if (isWhole) return
        event.currentTarget.setPointerCapture(event.pointerId)
        centre(event)
      }}
      onPointerMove={(event) => {
        // Capture is held only after a press on this bar, so a mouse that merely passes over it
        // doesn't scroll.
        if (!isWhole && event.currentTarget.hasPointerCapture(event.pointerId)) centre(event)
      }}
      className="relative h-2 touch-none rounded-full bg-fill after:absolute after:inset-x-0 after:-inset-y-2"
    >
      <i
        className="absolute inset-y-0 rounded-full bg-primary-line"
        style={{ left: `${share(range.start)}%`, width: `${share(range.end - range.start)}%` }}
      />
      <i
        className="absolute -inset-y-0.5 rounded-full border border-foreground"
        style={{ left: `${share(view.start)}%`, width: `${Math.max(0.5, share(view.span))}%` }}
      />
    </div>
  )
}
