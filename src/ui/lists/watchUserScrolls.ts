const BURST_GAP_MS = 200
const INPUT_WINDOW_MS = 500
const SWIPE_WINDOW_MS = 400
const SWIPE_PX = 12
const SWIPE_RATIO = 1.5

interface ScrollListener {
  /** `isByUser` is false if the app has scrolled, or if the scrolling is part of a horizontal swipe. */
  onScroll: (isByUser: boolean) => void
  onSwipe: () => void
}

/**
 * Distinguishes scrolling by the user from scrolling by the app. A list goes on scrolling after the finger has left the
 * screen. So the first event of a scroll decides for all the following ones whether the user caused it.
 */
export function watchUserScrolls(container: HTMLElement, { onScroll, onSwipe }: ScrollListener): () => void {
  let inputAt = -Infinity
  let swipedAt = -Infinity
  let scrolledAt = -Infinity
  let isByUser = false
  let start: { x: number; y: number } | undefined

  const noteInput = ({ timeStamp }: Event) => {
    inputAt = timeStamp
  }
  const begin = (event: TouchEvent) => {
    const { clientX: x, clientY: y } = event.touches[0]!
    start = { x, y }
    noteInput(event)
  }
  const move = (event: TouchEvent) => {
    noteInput(event)
    if (!start) return
    const dx = Math.abs(event.touches[0]!.clientX - start.x)
    const dy = Math.abs(event.touches[0]!.clientY - start.y)
    if (dx <= SWIPE_PX || dx <= SWIPE_RATIO * dy) return
    swipedAt = event.timeStamp
    onSwipe()
  }
  const end = () => {
    start = undefined
  }
  const scroll = ({ timeStamp: now }: Event) => {
    if (now - scrolledAt > BURST_GAP_MS) isByUser = now - inputAt < INPUT_WINDOW_MS
    scrolledAt = now
    onScroll(isByUser && now - swipedAt > SWIPE_WINDOW_MS)
  }

  const listeners = {
    wheel: noteInput,
    pointerdown: noteInput,
    touchstart: begin,
    touchmove: move,
    touchend: end,
    scroll,
  }
  const entries = Object.entries(listeners) as [string, (event: Event) => void][]
  for (const [name, listener] of entries) container.addEventListener(name, listener, { passive: true })
  return () => {
    for (const [name, listener] of entries) container.removeEventListener(name, listener)
  }
}
