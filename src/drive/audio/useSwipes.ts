import { useEffect, useEffectEvent, useState } from 'react'

interface SwipesOptions {
  /** Duration in seconds. While it is unknown (0), seeking is disabled. */
  length: number
  position: number
  canSwitch: boolean
  onSeek: (seconds: number) => void
  /** 1 for the next track, -1 for the one before. */
  onSwitch: (step: 1 | -1) => void
}

const MOVE_PX = 10
const SWITCH_FROM_PX = 16
const SWITCH_PX = 60
const OFFSET_AT_MOST_PX = 220
const MAX_SECONDS_PER_PX = 0.5
const MIN_SEEK_SECONDS = 0.3

interface Swipe {
  x: number
  y: number
  from: number
  to: number
  mode: 'undecided' | 'seek' | 'switch' | 'none'
}

/**
 * Touch gestures of the player page. A horizontal swipe seeks, a vertical one changes the track, never both at once.
 */
export function useSwipes(options: SwipesOptions) {
  const [body, bodyRef] = useState<HTMLElement | null>(null)
  const [seek, setSeek] = useState<{ from: number; to: number }>()
  const [offset, setOffset] = useState(0)
  const read = useEffectEvent(() => options)

  useEffect(() => {
    if (!body) return
    let swipe: Swipe | undefined
    /** True after a seek: if the finger is lifted over a button, the resulting click must be ignored. */
    let swallowsClick = false
    const drop = () => {
      swipe = undefined
      setSeek(undefined)
      setOffset(0)
    }
    const begin = ({ touches }: TouchEvent) => {
      swallowsClick = false
      drop()
      const finger = touches[0]
      if (touches.length > 1 || !finger) return
      const { position } = read()
      swipe = { x: finger.clientX, y: finger.clientY, from: position, to: position, mode: 'undecided' }
    }
    const decide = (dx: number, dy: number): Swipe['mode'] => {
      const { length, canSwitch } = read()
      if (Math.max(Math.abs(dx), Math.abs(dy)) <= MOVE_PX) return 'undecided'
      if (Math.abs(dx) > Math.abs(dy)) return length > 0 ? 'seek' : 'none'
      if (!canSwitch) return 'none'
      return Math.abs(dy) >= SWITCH_FROM_PX ? 'switch' : 'undecided'
    }
    const move = (event: TouchEvent) => {
      const finger = event.touches[0]
      if (!swipe || !finger) return
      const dx = finger.clientX - swipe.x
      const dy = finger.clientY - swipe.y
      if (swipe.mode === 'undecided') swipe.mode = decide(dx, dy)
      if (swipe.mode === 'switch') {
        event.preventDefault()
        setOffset(Math.max(-OFFSET_AT_MOST_PX, Math.min(OFFSET_AT_MOST_PX, dy)))
      }
      if (swipe.mode !== 'seek') return
      event.preventDefault()
      swallowsClick = true
      const { length } = read()
      const rate = Math.min(length / (body.clientWidth || 1), MAX_SECONDS_PER_PX)
      swipe.to = Math.min(Math.max(swipe.from + dx * rate, 0), length)
      setSeek({ from: swipe.from, to: swipe.to })
    }
    const end = ({ changedTouches }: TouchEvent) => {
      const { mode, from = 0, to = 0, y = 0 } = swipe ?? {}
      drop()
      const dy = (changedTouches[0]?.clientY ?? y) - y
      if (mode === 'seek' && Math.abs(to - from) > MIN_SEEK_SECONDS) read().onSeek(to)
      if (mode === 'switch' && Math.abs(dy) > SWITCH_PX) read().onSwitch(dy < 0 ? 1 : -1)
    }
    const click = (event: MouseEvent) => {
      if (!swallowsClick) return
      swallowsClick = false
      event.preventDefault()
      event.stopPropagation()
    }
    body.addEventListener('touchstart', begin, { passive: true })
    body.addEventListener('touchmove', move, { passive: false })
    body.addEventListener('touchend', end)
    body.addEventListener('touchcancel', drop)
    body.addEventListener('click', click, true)
    return () => {
      body.removeEventListener('touchstart', begin)
      body.removeEventListener('touchmove', move)
      body.removeEventListener('touchend', end)
      body.removeEventListener('touchcancel', drop)
      body.removeEventListener('click', click, true)
    }
  }, [body])

  return { bodyRef, seek, offset }
}
