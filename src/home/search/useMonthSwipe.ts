import { useRef, useState, type MouseEvent, type TouchEvent, type TransitionEvent } from 'react'

const AXIS_PX = 8
const TURN_PX = 40
/** A swipe has to be this many times wider than high. Otherwise it scrolls the page. */
const STEEP = 1.5
/** Browsers send a click right after a swipe. Within this time it is ignored. */
const CLICK_MS = 120

type Step = -1 | 0 | 1

interface Gesture {
  x: number
  y: number
  axis?: 'x' | 'y'
}

/** Horizontal swipes that change the month of a calendar. A strip with three months follows the finger. */
export function useMonthSwipe(onTurn: (step: -1 | 1) => void) {
  const gesture = useRef<Gesture>(undefined)
  const swipedAt = useRef(0)
  const [offset, setOffset] = useState(0)
  /**
   * Where the strip moves after the finger was lifted: to another month (-1 or 1), or back (0). The month changes when
   * it has arrived.
   */
  const [glide, setGlide] = useState<Step>()

  const start = ({ touches }: TouchEvent) => {
    const finger = touches[0]
    // Ignores touches while the strip moves to another month (-1 or 1). `glide` can stay 0 after a swipe, so 0 must not
    // block the next one.
    gesture.current = !glide && touches.length === 1 && finger ? { x: finger.clientX, y: finger.clientY } : undefined
    // A second finger ends the drag of the first one, so the strip has to move back here.
    if (touches.length > 1) setOffset(0)
  }
  const move = ({ touches }: TouchEvent) => {
    const finger = touches[0]
    const drag = gesture.current
    if (!drag || !finger || touches.length !== 1) return
    const dx = finger.clientX - drag.x
    const dy = finger.clientY - drag.y
    if (!drag.axis && Math.max(Math.abs(dx), Math.abs(dy)) < AXIS_PX) return
    drag.axis ??= Math.abs(dx) > STEEP * Math.abs(dy) ? 'x' : 'y'
    if (drag.axis !== 'x') return
    setGlide(undefined)
    setOffset(dx)
  }
  const end = ({ changedTouches }: TouchEvent) => {
    const drag = gesture.current
    gesture.current = undefined
    const finger = changedTouches[0]
    if (!drag || !finger) return
    const dx = finger.clientX - drag.x
    const isFlick = !drag.axis && Math.abs(dx) >= TURN_PX && Math.abs(dx) >= STEEP * Math.abs(finger.clientY - drag.y)
    if (drag.axis !== 'x' && !isFlick) return
    swipedAt.current = Date.now()
    setGlide(Math.abs(dx) < TURN_PX ? 0 : dx < 0 ? 1 : -1)
  }
  const arrive = () => {
    if (glide === undefined) return
    setGlide(undefined)
    setOffset(0)
    if (glide) onTurn(glide)
  }
  return {
    handlers: {
      onTouchStart: start,
      onTouchMove: move,
      onTouchEnd: end,
      onTouchCancel: () => {
        gesture.current = undefined
        setOffset(0)
      },
      onClickCapture: (event: MouseEvent) => {
        if (Date.now() - swipedAt.current > CLICK_MS) return
        event.preventDefault()
        event.stopPropagation()
      },
    },
    strip: {
      // The colour transitions of the days also bubble up to here, and must not end the glide.
      onTransitionEnd: ({ target, currentTarget }: TransitionEvent) => target === currentTarget && arrive(),
      style: {
        transform: glide ? `translateX(${-glide * 100}%)` : `translateX(${glide === 0 ? 0 : offset}px)`,
        transition: glide === undefined ? 'none' : 'transform 200ms cubic-bezier(0.22, 0.61, 0.36, 1)',
      },
    },
  }
}
