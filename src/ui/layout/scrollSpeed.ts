/**
 * Delays loading while the user scrolls fast. Loading pictures that pass too fast to be seen would make the scrolling
 * stutter.
 */

/** In px per millisecond: about three phone screens per second. */
const FAST = 2.5
/**
 * Fast scrolling has ended if no scroll event was fast for this long. A single slow event doesn't end it: while the page
 * is busy, it may move only a little between two events.
 */
const CALM_MS = 100
/**
 * After a longer pause between two scroll events, the speed can't be calculated: the user may have started to scroll at
 * any time in between.
 */
const FORGOTTEN_MS = 250
/** Elements outside the viewport start to load after the visible ones, this many per frame. */
const STEP = 4

interface Waiting {
  element: Element
  run: () => void
}

const places = new WeakMap<EventTarget, { top: number; at: number }>()
const waiting = new Set<Waiting>()
let isFast = false
let isWatched = false
let resting: ReturnType<typeof setTimeout> | undefined
let frame = 0

export function isScrollFast(): boolean {
  if (!isWatched) document.addEventListener('scroll', follow, { capture: true, passive: true })
  isWatched = true
  return isFast
}

/** Calls `run` at once, or after the fast scrolling has ended. Returns a function that cancels it. */
export function afterFastScroll(element: Element, run: () => void): () => void {
  const each = { element, run }
  if (isScrollFast()) waiting.add(each)
  else run()
  return () => void waiting.delete(each)
}

function follow({ target, timeStamp: at }: Event): void {
  const top = target instanceof Element ? target.scrollTop : window.scrollY
  const before = places.get(target!)
  places.set(target!, { top, at })
  if (!before || at - before.at > FORGOTTEN_MS) return
  if (Math.abs(top - before.top) <= FAST * (at - before.at)) return
  isFast = true
  clearTimeout(resting)
  resting = setTimeout(rest, CALM_MS)
}

function rest(): void {
  isFast = false
  if (waiting.size) frame ||= requestAnimationFrame(runNearest)
}

function runNearest(): void {
  frame = 0
  if (isFast) return
  const middle = window.innerHeight / 2
  const distanceOf = ({ element }: Waiting) => {
    const { top, bottom } = element.getBoundingClientRect()
    return Math.max(top - middle, middle - bottom)
  }
  const sorted = [...waiting]
    .map((each) => ({ each, distance: distanceOf(each) }))
    .sort((one, other) => one.distance - other.distance)
  const inView = sorted.filter(({ distance }) => distance < middle).length
  for (const { each } of sorted.slice(0, inView || STEP)) {
    waiting.delete(each)
    each.run()
  }
  rest()
}
