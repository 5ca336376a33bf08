import { useEffect, useEffectEvent, useState } from 'react'
import {
  countDrag,
  DRAG_SELECT_LONG_PRESS_MS,
  DRIVE_SELECT_ITEM_ATTR,
  edgeScroll,
  hasMovedOn,
  itemIdAt,
  SELECT_HANDLE_ATTR,
  DragSelection,
} from './dragSelect'

interface DragSelectOptions {
  /** The ids in the displayed order. */
  items: readonly string[]
  selectedIds: ReadonlySet<string>
  onSelectionChange: (ids: ReadonlySet<string>) => void
  scrollContainer: HTMLElement | null
}

/** Lifting the finger after a drag selection fires a click on the file below. Clicks are ignored for this time. */
const IGNORE_CLICKS_MS = 400

const stop = (event: Event) => {
  if (event.cancelable) event.preventDefault()
  event.stopPropagation()
}

/**
 * Selects several files: the user presses and holds the circle of a file and drags over others. Attach the returned ref
 * to the element around the files.
 */
export function useDragSelect(options: DragSelectOptions): (area: HTMLElement | null) => void {
  const [area, setArea] = useState<HTMLElement | null>(null)
  const read = useEffectEvent(() => options)

  useEffect(() => {
    if (!area) return undefined
    let end: (() => void) | undefined
    let ignoreClicksUntil = 0

    const begin = (event: PointerEvent) => {
      const handle = (event.target as Element).closest(`[${SELECT_HANDLE_ATTR}]`)
      const anchor = handle?.closest(`[${DRIVE_SELECT_ITEM_ATTR}]`)?.getAttribute(DRIVE_SELECT_ITEM_ATTR)
      if (end || !anchor || event.button !== 0 || !read().items.includes(anchor)) return
      end = follow(event, anchor, {
        read: () => read(),
        onEnd: (wasActive) => {
          end = undefined
          if (wasActive) ignoreClicksUntil = Date.now() + IGNORE_CLICKS_MS
        },
      })
    }
    const swallow = (event: MouseEvent) => {
      if (Date.now() < ignoreClicksUntil) stop(event)
    }
    // This listener does nothing, but must exist before the touch begins. Otherwise browsers wouldn't let the drag
    // selection prevent scrolling.
    const allowPreventDefault = () => undefined
    area.addEventListener('touchmove', allowPreventDefault, { passive: false })
    area.addEventListener('pointerdown', begin)
    area.addEventListener('click', swallow, true)
    return () => {
      end?.()
      area.removeEventListener('touchmove', allowPreventDefault)
      area.removeEventListener('pointerdown', begin)
      area.removeEventListener('click', swallow, true)
    }
  }, [area])

  return setArea
}

interface Following {
  read: () => DragSelectOptions
  onEnd: (wasActive: boolean) => void
}

function follow(start: PointerEvent, anchor: string, { read, onEnd }: Following): () => void {
  const { pointerId } = start
  const from = { x: start.clientX, y: start.clientY }
  let point = from
  let drag: DragSelection | undefined
  let frame = 0

  const reach = () => {
    const id = itemIdAt(point)
    const { items, onSelectionChange } = read()
    if (id !== undefined && drag?.moveTo(id, items)) onSelectionChange(drag.selection())
  }
  const scrollOn = () => {
    const { scrollContainer } = read()
    const step = scrollContainer ? edgeScroll(point.y, scrollContainer.getBoundingClientRect()) : 0
    if (step) {
      scrollContainer!.scrollTop += step
      reach()
    }
    frame = requestAnimationFrame(scrollOn)
  }
  const timer = setTimeout(() => {
    const { selectedIds, onSelectionChange } = read()
    drag = new DragSelection(anchor, selectedIds)
    countDrag(1)
    for (const type of BLOCKED_EVENTS) document.addEventListener(type, stop, { capture: true, passive: false })
    navigator.vibrate?.(10)
    onSelectionChange(drag.selection())
    frame = requestAnimationFrame(scrollOn)
  }, DRAG_SELECT_LONG_PRESS_MS)

  const move = (event: PointerEvent) => {
    if (event.pointerId !== pointerId) return
    point = { x: event.clientX, y: event.clientY }
    if (drag) reach()
    else if (hasMovedOn(from, point)) end()
  }
  const leave = (event: PointerEvent) => {
    if (event.pointerId === pointerId) end()
  }
  const end = () => {
    clearTimeout(timer)
    cancelAnimationFrame(frame)
    window.removeEventListener('pointermove', move)
    window.removeEventListener('pointerup', leave)
    window.removeEventListener('pointercancel', leave)
    for (const type of BLOCKED_EVENTS) document.removeEventListener(type, stop, { capture: true })
    if (drag) countDrag(-1)
    onEnd(drag !== undefined)
  }
  window.addEventListener('pointermove', move)
  window.addEventListener('pointerup', leave)
  window.addEventListener('pointercancel', leave)
  return end
}

/**
 * Events that are blocked during a drag selection: scrolling and swiping to another tab, dragging a picture, selecting
 * text, and the browser's context menu.
 */
const BLOCKED_EVENTS = ['touchmove', 'dragstart', 'selectstart', 'contextmenu'] as const
