import { useEffect, useEffectEvent, useRef, useState, type PointerEvent, type RefObject } from 'react'

const SLOP_PX = 5
const HOLD_MS = 250

interface Drag {
  from: number
  to: number
  /** How far the tile has been taken, and how far its neighbours make room. */
  distance: number
  step: number
}

interface Press {
  place: number
  x: number
  tile: HTMLElement
  timer?: ReturnType<typeof setTimeout>
}

interface TileDragOptions {
  strip: RefObject<HTMLElement | null>
  count: number
  onMove: (from: number, to: number) => void
}

/** Rearranges equal tiles in a row: at once with a mouse, after a short rest with a finger, which else scrolls. */
export function useTileDrag({ strip, count, onMove }: TileDragOptions) {
  const [drag, setDrag] = useState<Drag | null>(null)
  const press = useRef<Press | null>(null)
  const hasDragged = useRef(false)

  const start = ({ place, tile }: Press) => {
    const gap = parseFloat(getComputedStyle(strip.current!).columnGap) || 0
    hasDragged.current = true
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
    const distance = x - pressed.x
    if (drag) {
      const to = Math.max(0, Math.min(count - 1, drag.from + Math.round(distance / drag.step)))
      setDrag({ ...drag, distance, to })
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
    // React's own listener for touches could not hold the scrolling.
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

  return {
    isDragging: (place: number) => drag?.from === place,
    /** Where the tile at a place is drawn while one of them is taken along. */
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
      const pressed: Press = { place, x: event.clientX, tile: event.currentTarget }
      if (event.pointerType === 'touch') pressed.timer = setTimeout(() => start(pressed), HOLD_MS)
      press.current = pressed
    },
    /** The click that ends a drag opens nothing. */
    wasDragged: () => hasDragged.current,
  }
}
