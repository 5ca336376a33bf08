import { useEffect, useEffectEvent, useState } from 'react'

const START_PX = 8
const CLOSE_PX = 120
const CLOSE_SPEED = 0.5
/** Longer than any overlay takes to leave. */
const REFUSED_MS = 400

interface DragState {
  translateY: number
  isDragging: boolean
  /** Of what lies behind: it brightens as the overlay goes. */
  overlayOpacity: number
}

const REST: DragState = { translateY: 0, isDragging: false, overlayOpacity: 1 }

interface DragOptions {
  onClose: () => void
  enabled?: boolean
  /** A panel at the bottom moves with the finger; of a centred card only the surround does. */
  variant?: 'bottom' | 'center'
  /** Whether a finger that came down there may pull. */
  mayPull?: (element: Element) => boolean
}

/**
 * A list that is scrolled down goes back up first. A wheel, which stops at its rows, keeps the finger even at its
 * first.
 */
function takesPull(start: Element, surface: Element): boolean {
  for (let element: Element | null = start; element && element !== surface; element = element.parentElement) {
    const { overflowY, scrollSnapType } = getComputedStyle(element)
    const scrolls = /auto|scroll/.test(overflowY)
    if (scrolls && /^(y|block|both)/.test(scrollSnapType)) return true
    if (scrolls && element.scrollHeight > element.clientHeight + 1) return element.scrollTop > 0
  }
  return false
}

/** Lets the user pull an overlay down to close it. `sheetRef` goes to the element that takes the touches. */
export function useDragToClose({ onClose, enabled = true, variant = 'bottom', mayPull = () => true }: DragOptions) {
  const [surface, sheetRef] = useState<HTMLElement | null>(null)
  const [drag, setDrag] = useState(REST)
  const close = useEffectEvent(onClose)
  const isGrip = useEffectEvent(mayPull)

  useEffect(() => {
    if (!surface || !enabled) return
    let start: { x: number; y: number; at: number; element: Element } | null = null
    let isDragging = false
    let offset = 0
    let refusal: ReturnType<typeof setTimeout> | undefined

    const begin = ({ touches, target, timeStamp }: TouchEvent) => {
      const { clientX: x, clientY: y } = touches[0]!
      start = { x, y, at: timeStamp, element: target as Element }
      // A second finger begins anew; what the first has pulled down must not stay there.
      clearTimeout(refusal)
      if (offset) setDrag(REST)
      isDragging = false
      offset = 0
    }
    const mayDrag = (dx: number, dy: number): boolean => {
      if (Math.abs(dx) > Math.abs(dy) || dy <= 0 || !isGrip(start!.element)) return false
      return variant === 'bottom' ? !takesPull(start!.element, surface) : !start!.element.closest('[data-dialog-body]')
    }
    const move = (event: TouchEvent) => {
      if (!start) return
      const dx = event.touches[0]!.clientX - start.x
      const dy = event.touches[0]!.clientY - start.y
      if (!isDragging) {
        if (Math.abs(dx) < START_PX && Math.abs(dy) < START_PX) return
        if (!mayDrag(dx, dy)) {
          // Sideways first is never a drag, also when it goes down later.
          start = null
          return
        }
        isDragging = true
      }
      event.preventDefault()
      offset = Math.max(0, dy)
      const progress = Math.min(1, offset / (surface.clientHeight || 1))
      setDrag({ translateY: offset, isDragging, overlayOpacity: 1 - 0.5 * progress })
    }
    const end = ({ timeStamp }: TouchEvent) => {
      if (start && isDragging) {
        // The finger's own time: a busy page hears of it late.
        const speed = offset / Math.max(1, timeStamp - start.at)
        if (offset > CLOSE_PX || speed > CLOSE_SPEED) {
          close()
          // Its opener may keep it open, for example to ask about unsaved text.
          refusal = setTimeout(() => setDrag(REST), REFUSED_MS)
        } else setDrag(REST)
      }
      start = null
      isDragging = false
    }
    const cancel = () => {
      start = null
      isDragging = false
      setDrag(REST)
    }

    const passive = { passive: true }
    surface.addEventListener('touchstart', begin, passive)
    // Only this one may keep the page from scrolling along.
    surface.addEventListener('touchmove', move, { passive: false })
    surface.addEventListener('touchend', end, passive)
    surface.addEventListener('touchcancel', cancel, passive)
    return () => {
      clearTimeout(refusal)
      surface.removeEventListener('touchstart', begin)
      surface.removeEventListener('touchmove', move)
      surface.removeEventListener('touchend', end)
      surface.removeEventListener('touchcancel', cancel)
      setDrag(REST)
    }
  }, [surface, enabled, variant])

  return { sheetRef, ...drag }
}

/** The style of a panel that follows the finger. */
export const dragTransform = ({ translateY, isDragging }: Pick<DragState, 'translateY' | 'isDragging'>) => ({
  transform: translateY ? `translateY(${translateY}px)` : undefined,
  transition: isDragging ? 'none' : 'transform var(--duration-base) ease-out',
})

export const dragOpacity = ({ overlayOpacity, isDragging }: Pick<DragState, 'overlayOpacity' | 'isDragging'>) => ({
  opacity: overlayOpacity === 1 ? undefined : overlayOpacity,
  transition: isDragging ? 'none' : 'opacity var(--duration-base) ease-out',
})
