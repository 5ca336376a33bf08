const LOCK_PX = 12
/** In pixels per millisecond. A swipe that ends faster opens or closes the menu, however short it was. */
const FLICK = 0.35
const CLICK_PAUSE_MS = 350
const START = '[data-chat-dock-input], [data-chat-attach-menu]'
const OPERATED = 'button, a, input, select, [role="button"], [contenteditable="true"]'

interface SwipeTarget {
  isOpen(): boolean
  /** Renders the menu. Returns how far the finger has to move between closed and open, in pixels. */
  begin(): number
  show(progress: number): void
  settle(target: 0 | 1): void
}

interface Swipe {
  x: number
  y: number
  field: HTMLTextAreaElement | null
  isClosing: boolean
  /** Who handles the swipe; undefined until its direction is known. */
  owner?: 'menu' | 'other'
  travel: number
  lastY: number
  lastTime: number
  speed: number
  progress: number
}

/** Opens the attachment menu by a swipe up on the composer, and closes it by a swipe down. Returns the clean-up. */
export function bindAttachMenuSwipe(panel: HTMLElement, target: SwipeTarget): () => void {
  let swipe: Swipe | undefined
  let quietUntil = 0

  const start = (event: TouchEvent) => {
    const touch = event.touches[0]!
    const from = event.target as Element
    swipe = undefined
    quietUntil = 0
    const isClosing = target.isOpen()
    if (event.touches.length !== 1 || !from.closest(START)) return
    if (from.closest('[data-chat-dock-input]') && from.closest(OPERATED)) return
    const { clientX: x, clientY: y } = touch
    const field = from.closest('textarea')
    swipe = { x, y, field, isClosing, travel: 1, lastY: y, lastTime: event.timeStamp, speed: 0, progress: 0 }
  }

  const move = (event: TouchEvent) => {
    if (!swipe || swipe.owner === 'other') return
    const { clientX, clientY } = event.touches[0]!
    const across = Math.abs(clientX - swipe.x)
    const down = clientY - swipe.y
    swipe.speed = (clientY - swipe.lastY) / Math.max(1, event.timeStamp - swipe.lastTime)
    swipe.lastY = clientY
    swipe.lastTime = event.timeStamp
    if (!swipe.owner) {
      if (Math.max(across, Math.abs(down)) < LOCK_PX) return
      const isOurs = Math.abs(down) > across && down > 0 === swipe.isClosing && !canScroll(swipe.field, down)
      swipe.owner = isOurs ? 'menu' : 'other'
      if (!isOurs) return
      swipe.travel = target.begin()
    }
    if (event.cancelable) event.preventDefault()
    swipe.progress = (swipe.isClosing ? 1 : 0) - down / swipe.travel
    target.show(swipe.progress)
  }

  const end = (event: TouchEvent) => {
    const ended = swipe
    swipe = undefined
    if (ended?.owner !== 'menu') return
    // The end of the swipe must not click the element under the finger.
    quietUntil = event.timeStamp + CLICK_PAUSE_MS
    const { isClosing, progress, speed } = ended
    if (event.type === 'touchcancel') target.settle(isClosing ? 1 : 0)
    else if (isClosing) target.settle(progress > 0.5 && speed < FLICK ? 1 : 0)
    else target.settle(progress >= 0.5 || -speed >= FLICK ? 1 : 0)
  }

  const click = (event: MouseEvent) => {
    if (event.timeStamp >= quietUntil) return
    event.preventDefault()
    event.stopPropagation()
  }

  panel.addEventListener('touchstart', start, { passive: true })
  // Not a React prop: React's touch listeners are passive and can't prevent scrolling.
  panel.addEventListener('touchmove', move, { passive: false })
  panel.addEventListener('touchend', end)
  panel.addEventListener('touchcancel', end)
  panel.addEventListener('click', click, true)
  return () => {
    panel.removeEventListener('touchstart', start)
    panel.removeEventListener('touchmove', move)
    panel.removeEventListener('touchend', end)
    panel.removeEventListener('touchcancel', end)
    panel.removeEventListener('click', click, true)
  }
}

/** Whether the text field can still scroll in this direction. The swipe then scrolls the text, not the menu. */
function canScroll(field: HTMLTextAreaElement | null, down: number): boolean {
  if (!field) return false
  const { scrollTop, scrollHeight, clientHeight } = field
  return down > 0 ? scrollTop > 0 : scrollTop + clientHeight < scrollHeight - 1
}
