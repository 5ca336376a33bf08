import { useEffect, useEffectEvent, useRef, useState } from 'react'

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

/** A formatted text tells of no input, and may have been pasted or dictated. The hint of an empty one is no text. */
function holdsText(surface: Element): boolean {
  const text = surface.querySelector('[contenteditable=true]')
  return !!text?.textContent && !text.querySelector('.cm-placeholder')
}

/**
 * Lets the user pull an overlay down to close it. `sheetRef` goes to the element that takes the touches. Once something
 * was written there, a panel at the bottom is pulled by its grip only: one flick too many towards the top of a long text
 * would throw it away.
 */
export function useDragToClose({ onClose, enabled = true, variant = 'bottom' }: DragOptions) {
  const [surface, sheetRef] = useState<HTMLElement | null>(null)
  const [drag, setDrag] = useState(REST)
  const close = useEffectEvent(onClose)

  const wasTypedInto = useRef(false)
  useEffect(() => {
    // Some sheets stay mounted while they are closed.
    wasTypedInto.current = false
    const noteTyping = () => {
      wasTypedInto.current = true
    }
    surface?.addEventListener('input', noteTyping)
    return () => surface?.removeEventListener('input', noteTyping)
  }, [surface])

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
      const { element } = start!
      // What an answer has taken away meanwhile no longer tells where it lay.
      if (Math.abs(dx) > Math.abs(dy) || dy <= 0 || !element.isConnected) return false
      if (variant === 'center') return !element.closest('[data-dialog-body]')
      if (wasTypedInto.current || holdsText(surface)) return !!element.closest('[data-sheet-grip]')
      return !takesPull(element, surface)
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
