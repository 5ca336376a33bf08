import { useEffect, useEffectEvent, useRef, useState } from 'react'

const START_PX = 8
const CLOSE_PX = 120
const CLOSE_SPEED = 0.5
/** If the overlay is still open this long after `onClose`, it moves back. This is longer than any exit animation. */
const REFUSED_MS = 400

interface DragState {
  translateY: number
  isDragging: boolean
  /** The opacity of the backdrop, which fades while the overlay is dragged away. */
  overlayOpacity: number
}

const REST: DragState = { translateY: 0, isDragging: false, overlayOpacity: 1 }

interface DragOptions {
  onClose: () => void
  enabled?: boolean
  /**
   * A panel at the bottom moves with the finger. A centred dialog doesn't move: the user drags down on the backdrop
   * around it.
   */
  variant?: 'bottom' | 'center'
}

/**
 * Whether a drag that starts at this element scrolls something inside the overlay instead of moving the overlay. A list
 * scrolls until it is at its top. A wheel picker, which has scroll snapping, always scrolls.
 */
function scrollsInstead(start: Element, surface: Element): boolean {
  for (let element: Element | null = start; element && element !== surface; element = element.parentElement) {
    const { overflowY, scrollSnapType } = getComputedStyle(element)
    const scrolls = /auto|scroll/.test(overflowY)
    if (scrolls && /^(y|block|both)/.test(scrollSnapType)) return true
    if (scrolls && element.scrollHeight > element.clientHeight + 1) return element.scrollTop > 0
  }
  return false
}

/**
 * Whether a rich text editor in the overlay has text. Its text may have come without an `input` event, for example by
 * pasting or dictation. The placeholder of an empty editor doesn't count.
 */
function holdsText(surface: Element): boolean {
  const text = surface.querySelector('[contenteditable=true]')
  return !!text?.textContent && !text.querySelector('.cm-placeholder')
}

/**
 * Lets the user drag an overlay down to close it. `sheetRef` goes to the element that receives the touches. Once the
 * user has typed something, a panel at the bottom can only be dragged by its grip: otherwise a swipe to the top of a
 * long text could close it, and the text would be lost.
 */
export function useDragToClose({ onClose, enabled = true, variant = 'bottom' }: DragOptions) {
  const [surface, sheetRef] = useState<HTMLElement | null>(null)
  const [drag, setDrag] = useState(REST)
  const close = useEffectEvent(onClose)

  const wasTypedInto = useRef(false)
  useEffect(() => {
    // Some sheets stay mounted while they are closed. When they open again, the user hasn't typed anything yet.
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
      // A second finger starts a new drag, so the offset of the first one has to be reset.
      clearTimeout(refusal)
      if (offset) setDrag(REST)
      isDragging = false
      offset = 0
    }
    const mayDrag = (dx: number, dy: number): boolean => {
      const { element } = start!
      // If the touched element has been removed from the page meanwhile, its parents are unknown. The overlay then
      // isn't dragged, because the element may have been in a list that scrolls.
      if (Math.abs(dx) > Math.abs(dy) || dy <= 0 || !element.isConnected) return false
      if (variant === 'center') return !element.closest('[data-dialog-body]')
      if (wasTypedInto.current || holdsText(surface)) return !!element.closest('[data-sheet-grip]')
      return !scrollsInstead(element, surface)
    }
    const move = (event: TouchEvent) => {
      if (!start) return
      const dx = event.touches[0]!.clientX - start.x
      const dy = event.touches[0]!.clientY - start.y
      if (!isDragging) {
        if (Math.abs(dx) < START_PX && Math.abs(dy) < START_PX) return
        if (!mayDrag(dx, dy)) {
          // A touch that starts sideways never becomes a drag, even if it moves down later.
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
        // The speed is calculated from the times of the events. The current time would be too late on a busy page.
        const speed = offset / Math.max(1, timeStamp - start.at)
        if (offset > CLOSE_PX || speed > CLOSE_SPEED) {
          close()
          // The caller may keep the overlay open, for example to ask about unsaved text. Then the overlay moves back.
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
    // A passive listener couldn't call `preventDefault`, and the page would scroll during the drag.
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
