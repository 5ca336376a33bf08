/*
 * Turns touches, mouse drags and keys on a row into seeks, expressed as fractions from 0 to 1.
 * Both kinds of drag preview their position through `drag` and seek once, in `commit`, when they
 * end; a key seeks at once. The bar shows the drag first, then a pending seek, then the playback.
 * Touch and mouse share two refs, which keep the clicks and simulated mouse events that follow a
 * gesture from counting as new input.
 */
import { useEffect, useEffectEvent, useRef, useState, type KeyboardEvent, type MouseEvent } from 'react'

interface SeekBarOptions {
  /** False while the duration is unknown. */
  enabled: boolean
  /** The playback's position, from 0 to 1. */
  fraction: number
  /** How far an arrow key moves. */
  stepSeconds: number
  duration?: number
  onSeek: (fraction: number) => void
}

/** A position that the user chose and the playback hasn't reached yet. The bar already shows it. */
interface PendingSeek {
  fraction: number
  /**
   * The playback's fraction at the time of the choice. Once the playback has left it, the pending
   * position is dropped.
   */
  from: number
}

/**
 * A movement up to this distance is still a tap or click.
 */
const MOVE_PX = 8
/** Browsers send simulated mouse events after a touch, which are ignored for this time. */
const AFTER_TOUCH_MS = 500
/**
 * As a fraction of the duration: 0.3 seconds in a recording of 300 seconds.
 */
const REACHED = 0.001
const STEP_WITHOUT_DURATION = 0.05

const clamp = (value: number): number => Math.min(1, Math.max(0, value))

export type AudioSeekBar = ReturnType<typeof useAudioSeekBar>

/** Lets the user seek in a recording by dragging along a row, or with the arrow keys. */
export function useAudioSeekBar({ enabled, fraction, stepSeconds, duration = 0, onSeek }: SeekBarOptions) {
  // State and not a ref, so that the effect below runs when the row appears or is replaced.
  const [row, setRow] = useState<HTMLElement | null>(null)
  const [dragFraction, setDragFraction] = useState<number>()
  const [pending, setPending] = useState<PendingSeek>()
  /** The click that ends a drag must not start or stop the playback. */
  const suppressesClick = useRef(false)
  const lastTouch = useRef(0)
  // After a seek from 0.2 to 0.7, a playback at 0.2005 keeps the pending position and one at 0.7
  // ends it. Clearing it makes the condition false, so the render does not loop.
  if (pending && (!enabled || Math.abs(fraction - pending.from) > REACHED)) setPending(undefined)

  // With a row that starts at 100 and is 200 wide, x = 150 gives 0.25. A missing row or one
  // without width gives 0.
  const positionAt = (x: number) => {
    const box = row?.getBoundingClientRect()
    return box?.width ? clamp((x - box.left) / box.width) : 0
  }
  const seek = (next: number) => {
    setPending({ fraction: next, from: fraction })
    onSeek(next)
  }
  // An effect event sees the latest `enabled` and `fraction`, so the listeners need not be
  // replaced in the middle of a drag. The preview ends even if seeking was disabled meanwhile.
  const commit = useEffectEvent((x: number) => {
    setDragFraction(undefined)
    if (enabled) seek(positionAt(x))
  })
  const drag = useEffectEvent((x: number) => setDragFraction(positionAt(x)))
  const isEnabled = useEffectEvent(() => enabled)

  useEffect(() => {
    if (!row) return
    let start: Touch | undefined
    let isDragging = false
    const begin = (event: TouchEvent) => {
      lastTouch.current = Date.now()
      suppressesClick.current = false
      isDragging = false
      start = isEnabled() ? event.touches[0] : undefined
    }
    const move = (event: TouchEvent) => {
      const finger = event.touches[0]
      if (!start || !finger) return
      const dx = Math.abs(finger.clientX - start.clientX)
      const dy = Math.abs(finger.clientY - start.clientY)
      // A mainly vertical movement is left to scrolling for the rest of this touch: 5 across and
      // 12 down gives up, 9 across and 3 down starts a drag. Once a drag has started, its
      // direction no longer matters.
      if (!isDragging && dy > MOVE_PX && dy > dx) start = undefined
      if (!start || (!isDragging && dx <= MOVE_PX)) return
      isDragging = true
      suppressesClick.current = true
      event.preventDefault()
      event.stopPropagation()
      drag(finger.clientX)
    }
    const end = (event: TouchEvent) => {
      lastTouch.current = Date.now()
      // The lifted finger is no longer in `touches`, only in `changedTouches`.
      const finger = event.changedTouches[0]
      if (isDragging && finger) commit(finger.clientX)
      start = undefined
      isDragging = false
    }
    const cancel = () => {
      lastTouch.current = Date.now()
      start = undefined
      isDragging = false
      setDragFraction(undefined)
    }
    row.addEventListener('touchstart', begin, { passive: true })
    // `preventDefault` has no effect in a passive listener, and the page would scroll during the
    // drag.
    row.addEventListener('touchmove', move, { passive: false })
    row.addEventListener('touchend', end)
    row.addEventListener('touchcancel', cancel)
    return () => {
      row.removeEventListener('touchstart', begin)
      row.removeEventListener('touchmove', move)
      row.removeEventListener('touchend', end)
      row.removeEventListener('touchcancel', cancel)
    }
  }, [row])

  // Where the button was pressed, or undefined while it is up. The listeners are on the document,
  // so a drag goes on outside the row.
  const [mouseStart, setMouseStart] = useState<number>()
  useEffect(() => {
    if (mouseStart === undefined) return
    let isDragging = false
    const move = ({ clientX }: globalThis.MouseEvent) => {
      isDragging ||= Math.abs(clientX - mouseStart) > MOVE_PX
      if (!isDragging) return
      suppressesClick.current = true
      drag(clientX)
    }
    const end = ({ clientX }: globalThis.MouseEvent) => {
      setMouseStart(undefined)
      if (isDragging) commit(clientX)
    }
    // The button may be released outside the window unnoticed, so losing the focus ends the drag
    // without a seek.
    const cancel = () => {
      setMouseStart(undefined)
      setDragFraction(undefined)
    }
    document.addEventListener('mousemove', move)
    document.addEventListener('mouseup', end)
    window.addEventListener('blur', cancel)
    return () => {
      document.removeEventListener('mousemove', move)
      document.removeEventListener('mouseup', end)
      window.removeEventListener('blur', cancel)
    }
  }, [mouseStart])

  const onMouseDown = (event: MouseEvent) => {
    // Returns before the next line resets `suppressesClick`, because the click that ends a touch
    // drag is still to come.
    if (event.button !== 0 || Date.now() - lastTouch.current < AFTER_TOUCH_MS) return
    suppressesClick.current = false
    if (!enabled) return
    event.preventDefault()
    event.stopPropagation()
    setMouseStart(event.clientX)
  }
  // Has to be attached to the capture phase, to stop the click before the handlers inside the row
  // see it.
  const onClickCapture = (event: MouseEvent) => {
    // Only a click of the mouse can end a drag. Clicks made by the keyboard, whose `detail` is 0, always count.
    if (!suppressesClick.current || !event.detail) return
    suppressesClick.current = false
    event.preventDefault()
    event.stopPropagation()
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (!enabled || event.altKey || event.ctrlKey || event.metaKey) return
    // 5 seconds in a recording of 200 seconds are 0.025.
    const step = duration > 0 ? stepSeconds / duration : STEP_WITHOUT_DURATION
    // Starts from the pending position, so that quick key presses add up even if the playback has
    // not moved yet.
    const current = pending?.fraction ?? fraction
    const next = { ArrowLeft: current - step, ArrowRight: current + step, Home: 0, End: 1 }[event.key]
    if (next === undefined) return
    event.preventDefault()
    event.stopPropagation()
    seek(clamp(next))
  }

  return {
    rowRef: setRow,
    isDragging: dragFraction !== undefined,
    shownFraction: dragFraction ?? pending?.fraction ?? clamp(fraction),
    onClickCapture,
    onMouseDown,
    onKeyDown,
  }
}
