/** For each touched element, its path up to the window when the touch began. */
const touchPaths = new WeakMap<EventTarget, EventTarget[]>()

/**
 * Browsers send all events of a touch to the element where it began. If that element is removed during the touch, the
 * elements around it no longer receive the events, and a drag stops halfway. So this function dispatches the events
 * again on the nearest ancestor that is still in the page.
 */
export function redispatchLostTouches(): void {
  const rememberPath = (event: TouchEvent) => {
    const path = event.composedPath()
    touchPaths.set(path[0]!, path)
    // With `capture`, `listenIfRemoved` runs first, and the listener that it adds still receives the same event.
    path[0]!.addEventListener('touchmove', listenIfRemoved, { capture: true, passive: true })
    for (const type of ['touchend', 'touchcancel']) path[0]!.addEventListener(type, redispatch)
  }
  document.addEventListener('touchstart', rememberPath, { capture: true, passive: true })
}

/**
 * Adds `redispatch` only after the touched element was removed. Otherwise it would slow down all scrolling, as every
 * `touchmove` listener does that isn't passive.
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
