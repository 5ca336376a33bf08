import { useEffect, useRef, useState, type PointerEvent, type RefObject } from 'react'

const HOLD_MS = 350
/** A finger that moves further than this is scrolling or selecting, not holding. */
const SLOP_PX = 12
const CANCEL_PX = 60

interface HoldToTalkOptions {
  enabled: boolean
  capsule: RefObject<HTMLElement | null>
  onHold: () => void
  onRelease: () => void
  onCancel: () => void
}

interface Press {
  pointerId: number
  x: number
  y: number
  timer: ReturnType<typeof setTimeout>
  isHolding: boolean
}

/** Holding down the empty text field records a voice message. Releasing sends it; after a slide up it is discarded. */
export function useHoldToTalk({ enabled, capsule, onHold, onRelease, onCancel }: HoldToTalkOptions) {
  const press = useRef<Press | null>(null)
  const [slideToCancel, setSlideToCancel] = useState(false)

  const drop = () => {
    clearTimeout(press.current?.timer)
    press.current = null
  }
  useEffect(() => {
    if (!enabled && !press.current?.isHolding) drop()
  }, [enabled])
  useEffect(() => drop, [])

  // A finger that slides up to discard the recording must neither scroll the page nor open the attachment menu.
  useEffect(() => {
    const element = capsule.current
    const keep = (event: TouchEvent) => {
      if (!press.current?.isHolding) return
      event.preventDefault()
      event.stopPropagation()
    }
    // Not a React prop: React's touch listeners are passive and can't prevent scrolling.
    element?.addEventListener('touchmove', keep, { passive: false })
    return () => element?.removeEventListener('touchmove', keep)
  }, [capsule])

  const end = (finish: () => void) => {
    const wasHolding = press.current?.isHolding
    drop()
    setSlideToCancel(false)
    if (wasHolding) finish()
  }
  const isOurs = (event: PointerEvent) => press.current?.pointerId === event.pointerId
  const rise = (event: PointerEvent) => press.current!.y - event.clientY

  return {
    slideToCancel,
    onFieldPointerDown: ({ button, pointerId, clientX: x, clientY: y }: PointerEvent) => {
      if (!enabled || button || press.current) return
      const timer = setTimeout(() => {
        if (!press.current) return
        press.current.isHolding = true
        capsule.current?.setPointerCapture?.(pointerId)
        onHold()
      }, HOLD_MS)
      press.current = { pointerId, x, y, timer, isHolding: false }
    },
    capsuleHandlers: {
      onPointerMove: (event: PointerEvent) => {
        if (!isOurs(event)) return
        const { x, y, isHolding } = press.current!
        if (isHolding) setSlideToCancel(rise(event) > CANCEL_PX)
        else if (Math.hypot(event.clientX - x, event.clientY - y) > SLOP_PX) drop()
      },
      onPointerUp: (event: PointerEvent) => {
        if (isOurs(event)) end(rise(event) > CANCEL_PX ? onCancel : onRelease)
      },
      onPointerCancel: (event: PointerEvent) => {
        if (isOurs(event)) end(onCancel)
      },
      onLostPointerCapture: (event: PointerEvent) => {
        if (isOurs(event)) end(onCancel)
      },
      onPointerLeave: (event: PointerEvent) => {
        if (isOurs(event) && !press.current!.isHolding) drop()
      },
      onContextMenu: (event: { preventDefault: () => void }) => {
        if (press.current) event.preventDefault()
      },
    },
  }
}
