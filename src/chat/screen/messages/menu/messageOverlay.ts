import { getPortalRoot } from '@/ui/overlays/portalRoot'
import type { Point } from './textSelection'

/** The element that holds a message's menu or handles. In a dialog it is the dialog, which lets nothing beside it be pressed. */
export const overlayRoot = (message: Element, name: string): { isInDialog: boolean; root: HTMLElement } => {
  const dialog = message.closest<HTMLElement>('[role="dialog"]')
  return { isInDialog: Boolean(dialog), root: dialog ?? getPortalRoot(name) }
}

/** Moves a fixed element to a place in the window; within a sheet the browser may count from the sheet. */
export function moveInWindow(element: HTMLElement, { x, y }: Point): void {
  element.style.left = `${x}px`
  element.style.top = `${y}px`
  const placed = element.getBoundingClientRect()
  if (placed.x === x && placed.y === y) return
  element.style.left = `${2 * x - placed.x}px`
  element.style.top = `${2 * y - placed.y}px`
}

/** Keeps touches to the element. Otherwise the sheet around it would follow the finger. */
export function keepTouches(element: HTMLElement): () => void {
  const keep = (event: Event) => event.stopPropagation()
  element.addEventListener('touchstart', keep, { passive: true })
  return () => element.removeEventListener('touchstart', keep)
}

/** True for a dialog that was opened from the menu, such as the question why a reply did not help. */
export function isInOtherDialog(target: EventTarget | null, layer: HTMLElement | null): boolean {
  const dialog = target instanceof Element && target.closest('[role="dialog"]')
  return Boolean(dialog && !dialog.contains(layer))
}

/** Escape closes the menu or the handles, not the sheet around them. The sheet listens at the document, the window hears first. */
export function closeOnEscape(layer: HTMLElement, close: () => void): () => void {
  const press = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || isInOtherDialog(event.target, layer)) return
    event.stopPropagation()
    close()
  }
  window.addEventListener('keydown', press, true)
  return () => window.removeEventListener('keydown', press, true)
}
