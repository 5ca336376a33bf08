import { getPortalRoot } from '@/ui/overlays/portalRoot'
import type { Point } from './textSelection'

/**
 * The parent element for a message's menu or handles. Inside a dialog it is the dialog, because nothing outside of it
 * can be pressed.
 */
export const overlayRoot = (message: Element, name: string): { isInDialog: boolean; root: HTMLElement } => {
  const dialog = message.closest<HTMLElement>('[role="dialog"]')
  return { isInDialog: Boolean(dialog), root: dialog ?? getPortalRoot(name) }
}

/**
 * Moves an element with `position: fixed` to window coordinates. Inside a sheet the browser may position it relative to
 * the sheet, which is corrected here.
 */
export function moveInWindow(element: HTMLElement, { x, y }: Point): void {
  element.style.left = `${x}px`
  element.style.top = `${y}px`
  const placed = element.getBoundingClientRect()
  if (placed.x === x && placed.y === y) return
  element.style.left = `${2 * x - placed.x}px`
  element.style.top = `${2 * y - placed.y}px`
}

/** Stops touches on the element from reaching the sheet around it, which would follow the finger. */
export function stopTouchPropagation(element: HTMLElement): () => void {
  const keep = (event: Event) => event.stopPropagation()
  element.addEventListener('touchstart', keep, { passive: true })
  return () => element.removeEventListener('touchstart', keep)
}

/** True for a dialog that was opened from the menu, such as the sheet for feedback. */
export function isInOtherDialog(target: EventTarget | null, layer: HTMLElement | null): boolean {
  const dialog = target instanceof Element && target.closest('[role="dialog"]')
  return Boolean(dialog && !dialog.contains(layer))
}

/**
 * Makes Escape close the menu or the handles, but not the sheet around them. The sheet listens on the document, and a
 * listener on the window gets the event first.
 */
export function closeOnEscape(layer: HTMLElement, close: () => void): () => void {
  const press = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || isInOtherDialog(event.target, layer)) return
    event.stopPropagation()
    close()
  }
  window.addEventListener('keydown', press, true)
  return () => window.removeEventListener('keydown', press, true)
}
