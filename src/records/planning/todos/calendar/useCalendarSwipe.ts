import { useRef, type MouseEvent, type PointerEvent } from 'react'

interface CalendarSwipe {
  /** Called to show the next (1) or the previous (-1) week or month. */
  onShift: (direction: 1 | -1) => void
  onExpand: (isExpanded: boolean) => void
}

const TAKES_A_DIRECTION = 12
const SHIFTS = 32
const EXPANDS = 24

type Outcome = { shift: 1 | -1 } | { expand: boolean }

/**
 * Returns what a swipe over this distance does: it shows another week or month, or switches between week and month. A
 * diagonal swipe does nothing.
 */
function readCalendarSwipe(dx: number, dy: number): Outcome | undefined {
  const x = Math.abs(dx)
  const y = Math.abs(dy)
  if (x >= TAKES_A_DIRECTION && x >= 1.5 * y) return x >= SHIFTS ? { shift: dx > 0 ? -1 : 1 } : undefined
  return y >= EXPANDS && y >= 1.5 * x ? { expand: dy > 0 } : undefined
}

/**
 * Swipe gestures of the calendar: sideways to another week or month, down for the whole month, up for the week. Each
 * swipe has only one effect.
 */
export function useCalendarSwipe({ onShift, onExpand }: CalendarSwipe) {
  const press = useRef<{ x: number; y: number }>(undefined)
  const hasSwiped = useRef(false)
  const end = () => (press.current = undefined)
  return {
    onPointerDown: (event: PointerEvent) => {
      hasSwiped.current = false
      press.current = event.isPrimary && event.button === 0 ? { x: event.clientX, y: event.clientY } : undefined
    },
    onPointerMove: ({ clientX, clientY, buttons }: PointerEvent) => {
      // If the mouse button was released outside the calendar, no `pointerup` has arrived here, so the swipe ends now.
      if (!buttons) end()
      const outcome = press.current && readCalendarSwipe(clientX - press.current.x, clientY - press.current.y)
      if (!outcome) return
      end()
      hasSwiped.current = true
      if ('shift' in outcome) onShift(outcome.shift)
      else onExpand(outcome.expand)
    },
    onPointerUp: end,
    onPointerCancel: end,
    /** The click at the end of a swipe must not select a day. */
    onClickCapture: (event: MouseEvent) => {
      if (!hasSwiped.current) return
      hasSwiped.current = false
      event.preventDefault()
      event.stopPropagation()
    },
  }
}
