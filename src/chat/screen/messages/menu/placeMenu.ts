import { linesOf, rangeIn, type Point } from './textSelection'

/** Distance from the pressed point, so that neither a finger nor a pointer covers the menu. */
const GAP = { touch: 56, mouse: 20 }
const EDGE = 8

interface Anchor {
  x: number
  top: number
  bottom: number
}

interface Size {
  width: number
  height: number
}

/** The position of the menu: above its anchor if there is room, and always within the window. */
export function menuPlace({ x, top, bottom }: Anchor, menu: Size, window: Size, isTouch: boolean): Point {
  const gap = isTouch ? GAP.touch : GAP.mouse
  const above = top - menu.height - gap
  const below = isTouch ? EDGE : Math.min(bottom + gap, window.height - menu.height - EDGE)
  return {
    x: Math.min(Math.max(EDGE, x - menu.width / 2), Math.max(EDGE, window.width - menu.width - EDGE)),
    y: Math.max(EDGE, above < EDGE ? below : above),
  }
}

/** What the menu is placed at: the selected text if there is any, otherwise the pressed point. */
export function menuAnchor(box: Element, { x, y }: Point): Anchor {
  const range = rangeIn(box)
  const lines = range ? linesOf(range) : []
  const seen = lines.filter(({ top, bottom }) => bottom > 0 && top < innerHeight)
  const first = seen[0] ?? lines[0]
  if (!first) return { x, top: y, bottom: y }
  const last = seen[seen.length - 1] ?? first
  return { x: first.left + first.width / 2, top: first.top, bottom: last.bottom }
}
