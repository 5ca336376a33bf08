import { useEffect, useEffectEvent, useRef, useState, type PointerEvent, type RefObject } from 'react'

const SLOP_PX = 5
/** A touch that moves less than this is a tap, even if it lasted long enough to start a drag. */
const TAP_PX = 10
const HOLD_MS = 250
/** A tile that is dragged this near to an end of the row scrolls the row, by `PULL_PX` per frame. */
const EDGE_PX = 32
const PULL_PX = 6

interface Drag {
  from: number
  to: number
  /** How far the tile has been dragged, and how far its neighbours move aside, in pixels. */
  distance: number
  step: number
}

interface Press {
  place: number
  x: number
  /** The current position of the pointer. */
  lastX: number
  /** The scroll position of the row at the start. */
  scrolled: number
  tile: HTMLElement
  timer?: ReturnType<typeof setTimeout>
}

interface TileDragOptions {
  strip: RefObject<HTMLElement | null>
  count: number
  onMove: (from: number, to: number) => void
}

/**
 * Lets the user reorder tiles of equal width in a row. A mouse drags at once. A finger has to hold the tile first,
 * because a swipe scrolls the row.
 */
export function useTileDrag({ strip, count, onMove }: TileDragOptions) {
  const [drag, setDrag] = useState<Drag | null>(null)
  const press = useRef<Press | null>(null)
  const hasDragged = useRef(false)

  const start = ({ place, tile, timer }: Press) => {
    const gap = parseFloat(getComputedStyle(strip.current!).columnGap) || 0
    hasDragged.current = timer === undefined
    setDrag({ from: place, to: place, distance: 0, step: tile.offsetWidth + gap })
  }
  const release = () => {
    clearTimeout(press.current?.timer)
    press.current = null
    setDrag(null)
  }
  const move = useEffectEvent((x: number) => {
    const pressed = press.current
    if (!pressed) return
    pressed.lastX = x
    const distance = x - pressed.x + strip.current!.scrollLeft - pressed.scrolled
    if (drag) {
      const { from, step } = drag
      hasDragged.current ||= Math.abs(distance) > TAP_PX
      // The tile stays within the row. Dragged past the end, it would make the row wider and wider.
      const within = Math.max(-from * step, Math.min((count - 1 - from) * step, distance))
      setDrag({ ...drag, distance: within, to: from + Math.round(within / step) })
    } else if (Math.abs(distance) > SLOP_PX) {
      if (pressed.timer === undefined) start(pressed)
      else release()
    }
  })
  const drop = useEffectEvent(() => {
    if (drag && drag.to !== drag.from) onMove(drag.from, drag.to)
    release()
  })
  const cancel = useEffectEvent(() => release())
  const holdScroll = useEffectEvent((event: TouchEvent) => {
    if (drag && event.cancelable) event.preventDefault()
  })

  useEffect(() => {
    const row = strip.current
    const handleMove = ({ clientX }: globalThis.PointerEvent) => move(clientX)
    const handleTouch = (event: TouchEvent) => holdScroll(event)
    const handleUp = () => drop()
    const handleCancel = () => cancel()
    // Not a React prop: React's touch listeners are passive and can't prevent scrolling.
    row?.addEventListener('touchmove', handleTouch, { passive: false })
    window.addEventListener('pointermove', handleMove)
    window.addEventListener('pointerup', handleUp)
    window.addEventListener('pointercancel', handleCancel)
    return () => {
      row?.removeEventListener('touchmove', handleTouch)
      window.removeEventListener('pointermove', handleMove)
      window.removeEventListener('pointerup', handleUp)
      window.removeEventListener('pointercancel', handleCancel)
    }
  }, [strip])

  const isDragged = drag !== null
  useEffect(() => {
    const row = strip.current
    if (!isDragged || !row) return
    let frame = 0
    const pull = () => {
      frame = requestAnimationFrame(pull)
      const x = press.current?.lastX ?? 0
      const { left, right } = row.getBoundingClientRect()
      const before = row.scrollLeft
      if (x > right - EDGE_PX) row.scrollLeft += PULL_PX
      else if (x < left + EDGE_PX) row.scrollLeft -= PULL_PX
      if (row.scrollLeft !== before) move(x)
    }
    frame = requestAnimationFrame(pull)
    return () => cancelAnimationFrame(frame)
  }, [strip, isDragged])

  return {
    isDragging: (place: number) => drag?.from === place,
    /** How far the tile at `place` is moved from its position during a drag, in pixels. */
    offsetOf: (place: number): number => {
      if (!drag) return 0
      const { from, to, distance, step } = drag
      if (place === from) return distance
      if (place > from && place <= to) return -step
      return place < from && place >= to ? step : 0
    },
    handlePress: (place: number) => (event: PointerEvent<HTMLElement>) => {
      if (!event.isPrimary || event.button !== 0) return
      hasDragged.current = false
      const { clientX: x, currentTarget: tile } = event
      const pressed: Press = { place, x, lastX: x, scrolled: strip.current!.scrollLeft, tile }
      if (event.pointerType === 'touch') pressed.timer = setTimeout(() => start(pressed), HOLD_MS)
      press.current = pressed
    },
    /** Whether the last press was a drag. The click that ends it must then open nothing. */
    wasDragged: () => hasDragged.current,
  }
}
