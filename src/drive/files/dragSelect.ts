/** Each selectable file has its id in this attribute. */
export const DRIVE_SELECT_ITEM_ATTR = 'data-drive-select-id'
/** Marks the element on which the user can press and hold to start a drag selection. */
export const SELECT_HANDLE_ATTR = 'data-drive-select-handle'

export const DRAG_SELECT_LONG_PRESS_MS = 320
const SLACK_PX = 8
const EDGE_PX = 64
const FASTEST_PX = 12

let activeDrags = 0
const listeners = new Set<() => void>()

export const isDriveDragSelectActive = (): boolean => activeDrags > 0

export function subscribeToDriveDragSelect(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export function countDrag(change: 1 | -1): void {
  activeDrags = Math.max(0, activeDrags + change)
  listeners.forEach((listener) => listener())
}

interface Point {
  x: number
  y: number
}

/** The finger has moved too far for a long press: the user is scrolling. */
export const hasMovedOn = (from: Point, to: Point): boolean => Math.hypot(to.x - from.x, to.y - from.y) > SLACK_PX

/** How far the list scrolls in one frame while the finger is near its upper or lower edge. */
export function edgeScroll(y: number, { top, bottom }: Pick<DOMRect, 'top' | 'bottom'>): number {
  const step = (depth: number) => Math.ceil(FASTEST_PX * Math.min(1, depth / EDGE_PX))
  if (y < top + EDGE_PX) return -step(top + EDGE_PX - y)
  return y > bottom - EDGE_PX ? step(y - bottom + EDGE_PX) : 0
}

export function itemIdAt({ x, y }: Point): string | undefined {
  const item = document.elementFromPoint(x, y)?.closest(`[${DRIVE_SELECT_ITEM_ATTR}]`)
  return item?.getAttribute(DRIVE_SELECT_ITEM_ATTR) ?? undefined
}

/**
 * One drag selection. It selects all files that the pointer passes. If the first one was already selected, it deselects
 * them instead.
 */
export class DragSelection {
  private readonly passed = new Set<string>()
  private readonly isTaking: boolean

  constructor(
    private readonly anchor: string,
    private readonly before: ReadonlySet<string>,
  ) {
    this.isTaking = !before.has(anchor)
    this.passed.add(anchor)
  }

  /** Returns false if the pointer has reached no new file. */
  moveTo(id: string, items: readonly string[]): boolean {
    const [from, to] = [items.indexOf(this.anchor), items.indexOf(id)].sort((one, other) => one - other)
    const count = this.passed.size
    if (from! >= 0) items.slice(from, to! + 1).forEach((each) => this.passed.add(each))
    return this.passed.size > count
  }

  selection(): Set<string> {
    const selection = new Set(this.before)
    for (const id of this.passed)
      if (this.isTaking) selection.add(id)
      else selection.delete(id)
    return selection
  }
}
