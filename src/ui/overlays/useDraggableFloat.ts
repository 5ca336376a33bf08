import { useEffect, useLayoutEffect, useRef, useState, type PointerEvent } from 'react'

interface DraggableFloatOptions {
  visible: boolean
  /** Changes whenever the element may have another size. */
  measureKey?: unknown
  initialY?: number
}

interface Point {
  x: number
  y: number
}

const RIM = 4
const FROM_RIGHT = 16
/** A finger is never quite still. */
const TAP_SLOP = 5
const WIDTH_BEFORE_MEASURING = 56

/** Something small that floats over the pages, and stays where it was dragged to. */
export function useDraggableFloat({ visible, measureKey, initialY = 60 }: DraggableFloatOptions) {
  const elRef = useRef<HTMLDivElement>(null)
  const movedRef = useRef(false)
  const drag = useRef<{ from: Point; start: Point; frame: number } | null>(null)
  const [pos, setPos] = useState<Point | null>(null)

  const clamp = ({ x, y }: Point): Point => {
    const { offsetWidth = WIDTH_BEFORE_MEASURING, offsetHeight = 0 } = elRef.current ?? {}
    const within = (value: number, room: number) => Math.max(RIM, Math.min(value, room - RIM))
    return { x: within(x, innerWidth - offsetWidth), y: within(y, innerHeight - offsetHeight) }
  }
  const place = () =>
    setPos((last) => {
      const width = elRef.current?.offsetWidth || WIDTH_BEFORE_MEASURING
      return clamp(last ?? { x: innerWidth - width - FROM_RIGHT, y: initialY })
    })
  const placeAgain = useRef(place)
  useLayoutEffect(() => {
    placeAgain.current = place
  })
  useLayoutEffect(() => {
    if (visible) placeAgain.current()
  }, [visible, measureKey])
  useEffect(() => {
    const fit = () => placeAgain.current()
    window.addEventListener('resize', fit)
    return () => window.removeEventListener('resize', fit)
  }, [])

  const reach = (event: PointerEvent): Point => {
    const { from, start } = drag.current!
    return clamp({ x: start.x + event.clientX - from.x, y: start.y + event.clientY - from.y })
  }
  return {
    pos,
    elRef,
    movedRef,
    onPointerDown: (event: PointerEvent) => {
      if (!pos || event.button) return
      event.currentTarget.setPointerCapture?.(event.pointerId)
      movedRef.current = false
      drag.current = { from: { x: event.clientX, y: event.clientY }, start: pos, frame: 0 }
    },
    onPointerMove: (event: PointerEvent) => {
      if (!drag.current || !pos) return
      const { from } = drag.current
      if (Math.max(Math.abs(event.clientX - from.x), Math.abs(event.clientY - from.y)) > TAP_SLOP)
        movedRef.current = true
      if (!movedRef.current) return
      const { x, y } = reach(event)
      cancelAnimationFrame(drag.current.frame)
      drag.current.frame = requestAnimationFrame(() => {
        if (elRef.current) elRef.current.style.transform = `translate(${x - pos.x}px, ${y - pos.y}px)`
      })
    },
    onPointerUp: (event: PointerEvent) => {
      if (!drag.current) return
      cancelAnimationFrame(drag.current.frame)
      if (movedRef.current) setPos(reach(event))
      if (elRef.current) elRef.current.style.transform = ''
      drag.current = null
    },
  }
}
