/** From each element that a finger came down on up to the window. */
const waysUp = new WeakMap<EventTarget, EventTarget[]>()

/**
 * A finger's events go to the element that it came down on, also after an answer has taken that off the page, for example
 * a placeholder. From there they reach nobody above, and what follows the finger would stay half way: they are sent once
 * more from the nearest element that is still there.
 */
export function passOnLostTouches(): void {
  const follow = (event: TouchEvent) => {
    const way = event.composedPath()
    waysUp.set(way[0]!, way)
    way[0]!.addEventListener('touchmove', hearWhenLost, { capture: true, passive: true })
    for (const type of ['touchend', 'touchcancel']) way[0]!.addEventListener(type, passOn)
  }
  document.addEventListener('touchstart', follow, { capture: true, passive: true })
}

/**
 * A listener that can hold the browser back while a finger moves makes scrolling wait for it: only a lost touch gets one.
 * Added on the event's way down, it hears that one too, but for old web views, which begin with the next.
 */
function hearWhenLost(event: Event): void {
  if (!event.composedPath().includes(document)) event.target!.addEventListener('touchmove', passOn, { passive: false })
}

function passOn(event: Event): void {
  if (event.composedPath().includes(document)) return
  const { touches, targetTouches, changedTouches } = event as TouchEvent
  const copy = new Event(event.type, { bubbles: true, cancelable: event.cancelable })
  const nearest = waysUp.get(event.target!)!.find((element) => (element as Node).isConnected)!
  if (!nearest.dispatchEvent(Object.assign(copy, { touches, targetTouches, changedTouches }))) event.preventDefault()
}
