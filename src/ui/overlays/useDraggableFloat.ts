import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type PointerEvent } from 'react'
import { floatPlace, type Point } from './floatPlace'

interface DraggableFloatOptions {
  visible: boolean
  /** A value that changes whenever the size of the element may have changed. */
  measureKey?: unknown
  initialY?: number
}

const RIM = 4
const FROM_RIGHT = 16
/** A finger also moves a little during a tap. Movements up to this many px don't start a drag. */
const TAP_SLOP = 5
const WIDTH_BEFORE_MEASURING = 56
const LOOK_AGAIN_MS = 300

/**
 * Positions a small floating element and lets the user drag it; it stays where it was dragged to. Until then it keeps
 * below elements marked with `data-keep-clear`, and doesn't cover small buttons of the page if there is room above the
 * composer.
 */
export function useDraggableFloat({ visible, measureKey, initialY = 60 }: DraggableFloatOptions) {
  const elRef = useRef<HTMLDivElement>(null)
  const movedRef = useRef(false)
  const drag = useRef<{ from: Point; start: Point; frame: number } | null>(null)
  const [pos, setPos] = useState<Point | null>(null)
  const [isHandPlaced, setHandPlaced] = useState(false)

  const clamp = ({ x, y }: Point): Point => {
    const { offsetWidth = WIDTH_BEFORE_MEASURING, offsetHeight = 0 } = elRef.current ?? {}
    const within = (value: number, room: number) => Math.max(RIM, Math.min(value, room - RIM))
    return { x: within(x, innerWidth - offsetWidth), y: within(y, innerHeight - offsetHeight) }
  }
  const place = useEffectEvent(() => {
    if (drag.current) return
    setPos(clamp(isHandPlaced && pos ? pos : ownPlace(elRef.current, initialY)))
  })
  /**
   * The position found last time. The element only moves if the same position is found twice in a row, so that it
   * ignores buttons that scroll past.
   */
  const lastFound = useRef<Point | null>(null)
  const placeAgain = useEffectEvent(() => {
    // While a modal dialog is open, the buttons of the page can't be found, and the element could move onto one. So it
    // stays where it is.
    if (drag.current || document.body.style.pointerEvents === 'none') return
    const next = clamp(ownPlace(elRef.current, initialY))
    if (isSame(next, lastFound.current) && !isSame(next, pos)) setPos(next)
    lastFound.current = next
  })
  useLayoutEffect(() => {
    if (visible) place()
  }, [visible, measureKey])
  useEffect(() => {
    const fit = () => place()
    window.addEventListener('resize', fit)
    return () => window.removeEventListener('resize', fit)
  }, [])
  useEffect(() => {
    if (!visible || isHandPlaced) return undefined
    // The position is checked regularly, because no single event covers all cases: headers that load late, sliding
    // panes, and pages that are shown again.
    const timer = setInterval(() => placeAgain(), LOOK_AGAIN_MS)
    return () => clearInterval(timer)
  }, [visible, isHandPlaced])

  const reach = (event: PointerEvent): Point => {
    const { from, start } = drag.current!
    return clamp({ x: start.x + event.clientX - from.x, y: start.y + event.clientY - from.y })
  }
  return {
    pos,
    elRef,
    movedRef,
    onPointerDown: (event: PointerEvent) => {
      if (!pos || event.button) return
      event.currentTarget.setPointerCapture?.(event.pointerId)
      movedRef.current = false
      drag.current = { from: { x: event.clientX, y: event.clientY }, start: pos, frame: 0 }
    },
    onPointerMove: (event: PointerEvent) => {
      if (!drag.current || !pos) return
      const { from } = drag.current
      if (Math.max(Math.abs(event.clientX - from.x), Math.abs(event.clientY - from.y)) > TAP_SLOP)
        movedRef.current = true
      if (!movedRef.current) return
      const { x, y } = reach(event)
      cancelAnimationFrame(drag.current.frame)
      drag.current.frame = requestAnimationFrame(() => {
        if (elRef.current) elRef.current.style.transform = `translate(${x - pos.x}px, ${y - pos.y}px)`
      })
    },
    onPointerUp: (event: PointerEvent) => {
      if (!drag.current) return
      cancelAnimationFrame(drag.current.frame)
      if (movedRef.current) {
        setPos(reach(event))
        setHandPlaced(true)
      }
      if (elRef.current) elRef.current.style.transform = ''
      drag.current = null
    },
  }
}

const isSame = (one: Point, other: Point | null) => one.x === other?.x && one.y === other.y

/** The initial position: at the upper right, where the element covers no marked elements and no buttons. */
function ownPlace(element: HTMLElement | null, y: number): Point {
  const { offsetWidth: width = WIDTH_BEFORE_MEASURING, offsetHeight: height = 0 } = element ?? {}
  const marked = [...document.querySelectorAll<HTMLElement>('[data-keep-clear]')].filter((other) => {
    // Marked elements on hidden pages don't count: these pages stay mounted, but are inert. Sheets and dialogs are
    // above floating elements, so nothing in them can be covered.
    if (other.closest('[inert],[role=dialog],[role=alertdialog]')) return false
    // Of two floating elements only the later one moves. Otherwise they would swap places for ever.
    const isFloat = other.parentElement === element?.parentElement
    return !isFloat || Boolean(other.compareDocumentPosition(element!) & Node.DOCUMENT_POSITION_FOLLOWING)
  })
  const keepClear = marked.map((other) => other.getBoundingClientRect())
  const wished = { x: innerWidth - width - FROM_RIGHT, y }
  const clearOfMarked = floatPlace(wished, { width, height }, keepClear)
  let free = clearOfMarked
  const lowest = composerTop()
  while (free.y + height <= lowest) {
    const covered = buttonBelow(free, { width, height })
    if (!covered) return free
    keepClear.push(covered)
    free = floatPlace(wished, { width, height }, keepClear)
  }
  return clearOfMarked
}

/** The upper edge of the page's composer, or the lower edge of the window. */
function composerTop(): number {
  const composers = [...document.querySelectorAll('[data-chat-dock-input]')].filter((each) => !each.closest('[inert]'))
  const tops = composers.map((each) => each.getBoundingClientRect()).flatMap(({ top, height }) => (height ? top : []))
  return Math.min(innerHeight - RIM, ...tops)
}

const CONTROLS = 'button, a, input, select, textarea, [role=button]'
/** A control that is larger than this can still be pressed beside the floating element. */
const WIDE_PX = 240
const HIGH_PX = 120
/** The distances between the tested points, in px. No button is smaller, so none is missed. */
const ACROSS_PX = 24
const DOWN_PX = 16

/** The box of a small button that an element at this position would cover. */
function buttonBelow({ x, y }: Point, { width, height }: { width: number; height: number }): DOMRect | undefined {
  for (let down = 0; down < height + DOWN_PX; down += DOWN_PX)
    for (let along = 0; along < width + ACROSS_PX; along += ACROSS_PX) {
      const [left, top] = [x + Math.min(along, width), y + Math.min(down, height)]
      for (const element of document.elementsFromPoint?.(left, top) ?? []) {
        const control = element.closest(CONTROLS)
        // Elements with `data-keep-clear` have been considered already. Sheets and dialogs are above floating elements.
        if (!control || control.closest('[data-keep-clear],[role=dialog],[role=alertdialog]')) continue
        const box = control.getBoundingClientRect()
        // Only the visible box counts, not the larger touch area around a small button.
        const isCovered = left > box.left && left < box.right && top > box.top && top < box.bottom
        if (isCovered && box.width < WIDE_PX && box.height < HIGH_PX && !isRow(control, box)) return box
      }
    }
  return undefined
}

/**
 * Whether the control is the main part of a list row. The floating element may cover one end of it, because the user
 * can still press the rest. But it must not cover the small buttons at the side of a row.
 */
function isRow(control: Element, { left, right }: DOMRect): boolean {
  const row = control.closest('[role=listitem]')?.getBoundingClientRect()
  const middle = row && row.left + row.width / 2
  return middle !== undefined && left < middle && middle < right
}
