/** Touches of a drag are the drag's alone: the page does not scroll by them, and no panel follows them. */
let isDragging = false

export const setDragging = (value: boolean): void => void (isDragging = value)

/** A `ref` for what holds things that can be dragged. It listens from the start: a later listener could refuse nothing. */
export function keepDragTouches(element: HTMLElement | null) {
  const keep = (event: TouchEvent) => {
    if (!isDragging) return
    if (event.cancelable) event.preventDefault()
    event.stopPropagation()
  }
  // A finger that rests begins a drag; the browser would offer its menu as well.
  const refuseMenu = (event: MouseEvent) => {
    if ((event as PointerEvent).pointerType === 'touch') event.preventDefault()
  }
  element?.addEventListener('touchmove', keep, { passive: false })
  element?.addEventListener('contextmenu', refuseMenu)
  return () => {
    element?.removeEventListener('touchmove', keep)
    element?.removeEventListener('contextmenu', refuseMenu)
  }
}
