import { useRef, type KeyboardEvent, type PointerEvent } from 'react'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { cn } from '../cn'
import { moveThumb, nearestThumb } from './moveThumb'

interface SliderProps {
  /** One value, or the two ends of a range. */
  value: number | readonly [number, number]
  onChange: (value: number[]) => void
  /** Called when the user releases the thumb, or has moved it by a key. */
  onCommit?: (value: number[]) => void
  min?: number
  max?: number
  step?: number
  disabled?: boolean
  /** The accessible name of each thumb. */
  labels: readonly string[]
  /** What a screen reader says in place of the number. */
  describe?: (value: number) => string
  className?: string
}

interface Drag {
  thumb: number
  isOnThumb: boolean
  start: { x: number; y: number; values: number[] }
  isMoving: boolean
  latest: number[]
}

const THUMB = 16
const TOUCH_SLOP = 4

/** A slider for one value, or with two thumbs for a range. The ends of a range never pass each other. */
export function Slider({
  value,
  onChange,
  onCommit,
  min = 0,
  max = 100,
  step = 1,
  disabled = false,
  labels,
  describe,
  className,
}: SliderProps) {
  const values = typeof value === 'number' ? [value] : [...value]
  const root = useRef<HTMLDivElement>(null)
  const drag = useRef<Drag>(undefined)

  const change = (thumb: number, wanted: number): number[] => {
    const next = moveThumb(values, thumb, wanted, { min, max, step })
    if (next[thumb] !== values[thumb]) onChange(next)
    return next
  }
  const valueAt = (x: number): number => {
    const { left, width } = root.current!.getBoundingClientRect()
    const share = (x - left - THUMB / 2) / Math.max(1, width - THUMB)
    return min + Math.min(1, Math.max(0, share)) * (max - min)
  }

  const press = (event: PointerEvent) => {
    if (disabled || event.button !== 0) return
    // The browser would otherwise focus an element around the slider instead of the thumb.
    event.preventDefault()
    const thumbs = [...root.current!.querySelectorAll<HTMLElement>('[role=slider]')]
    const pressed = thumbs.indexOf(event.target as HTMLElement)
    const thumb = pressed < 0 ? nearestThumb(values, valueAt(event.clientX)) : pressed
    thumbs[thumb]!.focus({ preventScroll: true })
    root.current!.setPointerCapture(event.pointerId)
    // A touch may be the beginning of a scroll, so only a horizontal move or a tap moves the thumb.
    const isMoving = pressed < 0 && event.pointerType !== 'touch'
    const { clientX: x, clientY: y } = event
    drag.current = { thumb, isOnThumb: pressed >= 0, start: { x, y, values }, isMoving, latest: values }
    if (isMoving) drag.current.latest = change(thumb, valueAt(event.clientX))
  }
  const follow = ({ clientX, clientY, pointerType }: PointerEvent) => {
    const held = drag.current
    if (!held) return
    const aside = Math.abs(clientX - held.start.x)
    const isScroll = pointerType === 'touch' && aside < Math.abs(clientY - held.start.y)
    held.isMoving ||= aside >= TOUCH_SLOP && !isScroll
    if (held.isMoving) held.latest = change(held.thumb, valueAt(clientX))
  }
  const release = ({ clientX, clientY }: PointerEvent) => {
    const held = drag.current
    drag.current = undefined
    if (!held) return
    // A touch that moves vertically is a scroll, not a tap. The browser usually reports it with `pointercancel`, but
    // not inside a sheet.
    const isTap = !held.isMoving && !held.isOnThumb && Math.abs(clientY - held.start.y) < THUMB
    if (isTap) held.latest = change(held.thumb, valueAt(clientX))
    if (held.isMoving || isTap) onCommit?.(held.latest)
  }
  /** Called when a touch turns out to be a scroll of the page. The slider gets its old value back. */
  const giveBack = () => {
    const held = drag.current
    drag.current = undefined
    if (held && held.latest !== held.start.values) onChange(held.start.values)
  }
  const pressKey = (event: KeyboardEvent, thumb: number) => {
    const wanted = {
      ArrowRight: values[thumb]! + step,
      ArrowUp: values[thumb]! + step,
      ArrowLeft: values[thumb]! - step,
      ArrowDown: values[thumb]! - step,
      PageUp: values[thumb]! + step * 10,
      PageDown: values[thumb]! - step * 10,
      Home: min,
      End: max,
    }[event.key]
    if (wanted === undefined || disabled) return
    event.preventDefault()
    const next = change(thumb, wanted)
    onCommit?.(next)
  }

  /** The distance between the centre of a thumb and an end of the track. */
  const inset = (share: number) => `calc(${THUMB / 2}px + ${share} * (100% - ${THUMB}px))`
  const shareOf = (each: number) => (max > min ? (each - min) / (max - min) : 0)
  const last = values.length - 1
  return (
    <div
      ref={root}
      data-slot="slider"
      {...{ [NO_PANEL_SWIPE_ATTR]: '' }}
      onPointerDown={press}
      onPointerMove={follow}
      onPointerUp={release}
      onPointerCancel={giveBack}
      className={cn('relative h-touch w-full touch-pan-y select-none', disabled && 'opacity-50', className)}
    >
      <div className="pointer-events-none absolute inset-x-0 top-1/2 -mt-0.5 h-1 overflow-hidden rounded-full bg-fill-hover">
        <div
          className="absolute inset-y-0 bg-primary"
          style={{ left: last ? inset(shareOf(values[0]!)) : 0, right: inset(1 - shareOf(values[last]!)) }}
        />
      </div>
      {values.map((each, thumb) => (
        <div
          key={thumb}
          role="slider"
          tabIndex={disabled ? -1 : 0}
          aria-label={labels[thumb]}
          aria-valuemin={thumb ? values[0]! + step : min}
          aria-valuemax={thumb < last ? values[last]! - step : max}
          aria-valuenow={each}
          aria-valuetext={describe?.(each)}
          aria-disabled={disabled || undefined}
          onKeyDown={(event) => pressKey(event, thumb)}
          className="absolute top-1/2 rounded-full bg-primary after:absolute after:-inset-3.5 after:content-['']"
          style={{
            left: inset(shareOf(each)),
            width: THUMB,
            height: THUMB,
            marginTop: -THUMB / 2,
            marginLeft: -THUMB / 2,
          }}
        />
      ))}
    </div>
  )
}
