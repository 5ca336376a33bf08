/** For each touched element, its path up to the window when the touch began. */
const touchPaths = new WeakMap<EventTarget, EventTarget[]>()

/**
 * The events of a touch always go to the element where it began, even if that was removed from the page meanwhile, like
 * a placeholder. They no longer reach the elements above it then, and a drag would stop halfway. So these events are
 * dispatched again on the nearest ancestor that is still in the page.
 */
export function redispatchLostTouches(): void {
  const rememberPath = (event: TouchEvent) => {
    const path = event.composedPath()
    touchPaths.set(path[0]!, path)
    path[0]!.addEventListener('touchmove', listenIfRemoved, { capture: true, passive: true })
    for (const type of ['touchend', 'touchcancel']) path[0]!.addEventListener(type, redispatch)
  }
  document.addEventListener('touchstart', rememberPath, { capture: true, passive: true })
}

/**
 * Scrolling has to wait for a `touchmove` listener that isn't passive, so only a touch whose element was removed gets
 * one. It is added in the capture phase, so it receives the current event, too; in old web views it starts with the
 * next one.
 */
function listenIfRemoved(event: Event): void {
  if (!event.composedPath().includes(document))
    event.target!.addEventListener('touchmove', redispatch, { passive: false })
}

function redispatch(event: Event): void {
  if (event.composedPath().includes(document)) return
  const { touches, targetTouches, changedTouches } = event as TouchEvent
  const copy = new Event(event.type, { bubbles: true, cancelable: event.cancelable })
  const nearest = touchPaths.get(event.target!)!.find((element) => (element as Node).isConnected)!
  if (!nearest.dispatchEvent(Object.assign(copy, { touches, targetTouches, changedTouches }))) event.preventDefault()
}
