import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type PointerEvent } from 'react'
import { floatPlace, type Point } from './floatPlace'

interface DraggableFloatOptions {
  visible: boolean
  /** Changes whenever the element may have another size. */
  measureKey?: unknown
  initialY?: number
}

const RIM = 4
const FROM_RIGHT = 16
/** A finger is never quite still. */
const TAP_SLOP = 5
const WIDTH_BEFORE_MEASURING = 56
const LOOK_AGAIN_MS = 300

/**
 * Something small that floats over the pages, and stays where it was dragged to. Until then it keeps below whatever is
 * marked `data-keep-clear`, and off the page's small buttons if there is room for it above the composer.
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
  /** Buttons that scroll by are no reason to move: what is found twice is there to stay. */
  const lastFound = useRef<Point | null>(null)
  const placeAgain = useEffectEvent(() => {
    // Below an open dialog nothing can be pressed, and nothing found.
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
    // Headers come late with their pages, panes slide and kept pages return: no single event tells of all that.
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

/** At the upper right, clear of what has to stay within reach. */
function ownPlace(element: HTMLElement | null, y: number): Point {
  const { offsetWidth: width = WIDTH_BEFORE_MEASURING, offsetHeight: height = 0 } = element ?? {}
  const marked = [...document.querySelectorAll<HTMLElement>('[data-keep-clear]')].filter((other) => {
    // Pages that are kept while another one shows are inert; sheets and dialogs lie above what floats.
    if (other.closest('[inert],[role=dialog],[role=alertdialog]')) return false
    // Of two that float the later one gives way, or they would change places for ever.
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

/** Where the page's field for writing begins, or the page ends. */
function composerTop(): number {
  const composers = [...document.querySelectorAll('[data-chat-dock-input]')].filter((each) => !each.closest('[inert]'))
  const tops = composers.map((each) => each.getBoundingClientRect()).flatMap(({ top, height }) => (height ? top : []))
  return Math.min(innerHeight - RIM, ...tops)
}

const CONTROLS = 'button, a, input, select, textarea, [role=button]'
/** So wide or so high a control can be pressed beside what covers its end. */
const WIDE_PX = 240
const HIGH_PX = 120
/** No button is smaller than that from side to side, and from top to bottom. */
const ACROSS_PX = 24
const DOWN_PX = 16

/** The box of a small button that something at this place would cover. */
function buttonBelow({ x, y }: Point, { width, height }: { width: number; height: number }): DOMRect | undefined {
  for (let down = 0; down < height + DOWN_PX; down += DOWN_PX)
    for (let along = 0; along < width + ACROSS_PX; along += ACROSS_PX) {
      const [left, top] = [x + Math.min(along, width), y + Math.min(down, height)]
      for (const element of document.elementsFromPoint?.(left, top) ?? []) {
        const control = element.closest(CONTROLS)
        // Of marked ones each float knows already; sheets and dialogs lie above it.
        if (!control || control.closest('[data-keep-clear],[role=dialog],[role=alertdialog]')) continue
        const box = control.getBoundingClientRect()
        // The area for fingers around a small one may be shared.
        const isCovered = left > box.left && left < box.right && top > box.top && top < box.bottom
        if (isCovered && box.width < WIDE_PX && box.height < HIGH_PX && !isRow(control, box)) return box
      }
    }
  return undefined
}

/** The title of a row, which can be pressed at its other end too. What stands beside it is as small as any button. */
function isRow(control: Element, { left, right }: DOMRect): boolean {
  const row = control.closest('[role=listitem]')?.getBoundingClientRect()
  const middle = row && row.left + row.width / 2
  return middle !== undefined && left < middle && middle < right
}
