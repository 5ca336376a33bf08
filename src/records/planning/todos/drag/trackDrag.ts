import { nearestScroller } from '@/ui/layout/nearScroller'
import { setDragging } from './touchDrags'

const HOLD_MS = 250
/** If a finger moves farther than this before `HOLD_MS` have passed, the user wants to scroll. */
const HOLD_TOLERANCE = 12
/** A press that moves no farther than this is a click or a slow tap, not a drag. */
const CLICK_TOLERANCE = 8
const SCROLL_ZONE = 72
const SCROLL_PER_FRAME = 14

interface DragPoint {
  x: number
  y: number
  /** How far down the pointer has moved, in relation to `ground`. Scrolling during the drag counts too. */
  travel: number
}

interface PressDrag {
  /**
   * The element over which the user drags, such as the timeline. It scrolls with the page, so distances are measured
   * from its top.
   */
  ground: Element
  /** A touch drag starts without a long press, for an element on which a finger can't scroll the page. */
  isImmediate?: boolean
  /** Returns whether the page should scroll when the pointer is near its upper or lower edge. */
  onMove: (point: DragPoint) => boolean
  /** Returns whether the drop had an effect. Otherwise the press counts as a click. */
  onDrop: (point: DragPoint) => boolean
  /** Called after a drop and after a cancelled drag. */
  onEnd: () => void
}

/** The y position where the visible part of the page ends: at the composer, or at the lower edge of the window. */
export function lowerEdgeOfPage(): number {
  // The composer's dock begins with a transparent gradient, which doesn't hide the page. So only the elements inside
  // the dock are measured.
  const docks = [...document.querySelectorAll('[data-chat-dock="panel"] > *')].map((dock) =>
    dock.getBoundingClientRect(),
  )
  return Math.min(window.innerHeight, ...docks.filter(({ height }) => height > 0).map(({ top }) => top))
}

/** Turns a press into a drag: with a mouse at once, with a finger after a short hold. */
export function trackDrag(press: PointerEvent, element: HTMLElement, drag: PressDrag): void {
  const { pointerId, pointerType } = press
  const isAtOnce = pointerType === 'mouse' || drag.isImmediate
  const topOfGround = () => drag.ground.getBoundingClientRect().top
  const start = press.clientY - topOfGround()
  const pointOf = ({ clientX, clientY }: PointerEvent): DragPoint => ({
    x: clientX,
    y: clientY,
    travel: clientY - topOfGround() - start,
  })
  const lowerEdge = lowerEdgeOfPage()
  let last = press
  let isActive = false
  let hasMoved = false
  let frame = 0

  const activate = () => {
    isActive = true
    setDragging(true)
    element.setPointerCapture(pointerId)
  }
  const hold = isAtOnce ? undefined : setTimeout(activate, HOLD_MS)

  const moveOn = () => {
    cancelAnimationFrame(frame)
    const step = last.clientY < SCROLL_ZONE ? -1 : last.clientY > lowerEdge - SCROLL_ZONE ? 1 : 0
    if (!drag.onMove(pointOf(last)) || !step) return
    const scroller = nearestScroller(drag.ground) ?? document.scrollingElement
    frame = requestAnimationFrame(() => {
      scroller?.scrollBy(0, step * SCROLL_PER_FRAME)
      moveOn()
    })
  }
  const move = (event: PointerEvent) => {
    if (event.pointerId !== pointerId) return
    last = event
    const distance = Math.abs(event.clientX - press.clientX) + Math.abs(event.clientY - press.clientY)
    hasMoved ||= distance > CLICK_TOLERANCE
    if (!isActive && isAtOnce && hasMoved) activate()
    if (isActive && hasMoved) moveOn()
    else if (!isActive && distance > HOLD_TOLERANCE) end()
  }
  const drop = (event: PointerEvent) => {
    if (event.pointerId !== pointerId) return
    if (isActive && hasMoved && drag.onDrop(pointOf(event))) swallowClick()
    end()
  }
  const cancel = (event: PointerEvent) => event.pointerId === pointerId && end()
  function end() {
    clearTimeout(hold)
    cancelAnimationFrame(frame)
    window.removeEventListener('pointermove', move)
    window.removeEventListener('pointerup', drop)
    window.removeEventListener('pointercancel', cancel)
    if (!isActive) return
    setDragging(false)
    drag.onEnd()
  }
  window.addEventListener('pointermove', move)
  window.addEventListener('pointerup', drop)
  window.addEventListener('pointercancel', cancel)
}

/** Ignores the click event that browsers send at the end of a drag. */
function swallowClick(): void {
  const swallow = (event: MouseEvent) => {
    event.preventDefault()
    event.stopPropagation()
  }
  window.addEventListener('click', swallow, { capture: true, once: true })
  setTimeout(() => window.removeEventListener('click', swallow, { capture: true }), 50)
}
