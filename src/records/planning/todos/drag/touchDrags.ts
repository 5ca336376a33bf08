/** While a todo is dragged, touches must neither scroll the page nor swipe to another panel. */
let isDragging = false

export const setDragging = (value: boolean): void => void (isDragging = value)

/**
 * A `ref` for the container of draggable elements. It listens from the start, because a listener added during a touch
 * can't prevent scrolling any more.
 */
export function keepDragTouches(element: HTMLElement | null) {
  const keep = (event: TouchEvent) => {
    if (!isDragging) return
    if (event.cancelable) event.preventDefault()
    event.stopPropagation()
  }
  // A long press starts a drag; the browser would also open its context menu.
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
