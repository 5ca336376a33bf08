/*
 * Turns touches on the stage into gestures. Each touch starts undecided, and holding still or
 * moving far enough gives it one mode, which decides what further moves and the lift do. The
 * gesture and its timer live inside the effect, so moves cause a render only when there is
 * something to show. The tap handler of the stage has to ask `takeTap` before it acts on a click.
 */
import { useEffect, useEffectEvent, useRef, useState, type RefObject } from 'react'
import type { VideoPlayback } from './useVideoPlayback'

/**
 * A finger is never quite still; up to this distance it still counts as a tap or a hold.
 */
const MOVE_PX = 10
const HOLD_MS = 400
const BOOST_RATE = 2
/**
 * Keeps long videos controllable. At a width of 400 px, a 60 s video moves 0.15 s per pixel, so
 * 100 px are 15 s. A 600 s video would move 1.5 s per pixel but is held to 0.5, so 100 px are 50
 * s.
 */
const MAX_SECONDS_PER_PX = 0.5
const MIN_SEEK_SECONDS = 0.3

interface StageGestures {
  isOn: boolean
  stage: RefObject<HTMLElement | null>
  playback: VideoPlayback
  /** The user pulls the player down by `offset` pixels; `onPullEnd` is called when the finger is lifted. */
  onPull?: (offset: number) => void
  onPullEnd?: (offset: number) => void
}

interface Gesture {
  x: number
  y: number
  from: number
  to: number
  width: number
  mode: 'undecided' | 'seek' | 'pull' | 'boost' | 'none'
}

/** One-finger gestures in full screen: hold to play faster, drag sideways to seek, pull down to close. */
export function useStageGestures({ isOn, stage, playback, onPull, onPullEnd }: StageGestures) {
  const [isBoosting, setBoosting] = useState(false)
  const [seek, setSeek] = useState<{ from: number; to: number }>()
  /** Browsers send a click after a gesture. It must not count as a tap. */
  const swallowsTap = useRef(false)

  // Effect events read the newest props without being dependencies. Otherwise each time update
  // would run the effect again, and its cleanup would drop the gesture in progress.
  const readPlayback = useEffectEvent(() => playback)
  const pull = useEffectEvent((offset: number) => onPull?.(offset))
  const letGo = useEffectEvent((offset: number) => onPullEnd?.(offset))

  useEffect(() => {
    const room = stage.current
    if (!isOn || !room) return
    let gesture: Gesture | undefined
    let hold: ReturnType<typeof setTimeout> | undefined
    const video = () => readPlayback().element.current

    const stopBoost = () => {
      if (video()) video()!.playbackRate = 1
      setBoosting(false)
    }
    // Abandons a gesture without seeking. The pull ends with offset 0, so the parent is told that
    // it is over and that nothing was pulled.
    const drop = () => {
      clearTimeout(hold)
      if (gesture?.mode === 'boost') stopBoost()
      if (gesture?.mode === 'pull') letGo(0)
      gesture = undefined
      setSeek(undefined)
    }
    const begin = (event: TouchEvent) => {
      const finger = event.touches[0]
      // A second finger ends a running gesture too, since it may be the start of a pinch.
      if (event.touches.length > 1 || !finger || isControl(event.target)) {
        drop()
        return
      }
      swallowsTap.current = false
      const from = video()?.currentTime ?? 0
      const { clientX: x, clientY: y } = finger
      // The width is divided by later, so 0 is replaced by 1.
      gesture = { x, y, from, to: from, width: room.clientWidth || 1, mode: 'undecided' }
      // A paused video can't be sped up, but it can still be dragged, so only the timer is
      // skipped.
      if (video()?.paused) return
      hold = setTimeout(() => {
        if (gesture?.mode !== 'undecided' || !video() || video()!.paused) return
        gesture.mode = 'boost'
        swallowsTap.current = true
        video()!.playbackRate = BOOST_RATE
        setBoosting(true)
        readPlayback().handle.showControls()
      }, HOLD_MS)
    }
    const move = (event: TouchEvent) => {
      const finger = event.touches[0]
      if (!gesture || !finger) return
      const dx = finger.clientX - gesture.x
      const dy = finger.clientY - gesture.y
      if (gesture.mode === 'undecided' || gesture.mode === 'boost') {
        if (Math.max(Math.abs(dx), Math.abs(dy)) <= MOVE_PX) return
        clearTimeout(hold)
        swallowsTap.current = true
        // Moving during a boost only ends the boost. The next move beyond the threshold chooses
        // between seek and pull, still measured from where the finger first touched.
        if (gesture.mode === 'boost') {
          stopBoost()
          gesture.mode = 'undecided'
          return
        }
        gesture.mode = Math.abs(dx) > Math.abs(dy) ? 'seek' : 'pull'
      }
      const { duration } = readPlayback()
      if (gesture.mode === 'pull') pull(Math.max(0, dy))
      else if (gesture.mode === 'seek' && duration > 0) {
        event.preventDefault()
        const rate = Math.min(duration / gesture.width, MAX_SECONDS_PER_PX)
        gesture.to = Math.min(Math.max(gesture.from + dx * rate, 0), duration)
        setSeek({ from: gesture.from, to: gesture.to })
      }
    }
    const end = (event: TouchEvent) => {
      clearTimeout(hold)
      const { mode, from = 0, to = 0, y = 0 } = gesture ?? {}
      gesture = undefined
      setSeek(undefined)
      // `touches` no longer contains the lifted finger, so its last position comes from
      // `changedTouches`.
      if (mode === 'boost') stopBoost()
      else if (mode === 'pull') letGo(Math.max(0, (event.changedTouches[0]?.clientY ?? y) - y))
      else if (mode === 'seek' && Math.abs(to - from) > MIN_SEEK_SECONDS) readPlayback().seek(to)
    }
    room.addEventListener('touchstart', begin, { passive: true })
    // Must not be passive, because `move` calls `preventDefault` to stop the page from scrolling
    // during a seek.
    room.addEventListener('touchmove', move, { passive: false })
    room.addEventListener('touchend', end)
    room.addEventListener('touchcancel', drop)
    return () => {
      drop()
      room.removeEventListener('touchstart', begin)
      room.removeEventListener('touchmove', move)
      room.removeEventListener('touchend', end)
      room.removeEventListener('touchcancel', drop)
    }
  }, [isOn, stage])

  return {
    isBoosting,
    seek,
    // Tells whether a click was a real tap, and resets the mark, so one gesture swallows at most
    // one click.
    takeTap: () => {
      const isMeant = !swallowsTap.current
      swallowsTap.current = false
      return isMeant
    },
  }
}

/** Touches on the controls don't start a gesture. */
const isControl = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('[data-video-controls]') !== null
