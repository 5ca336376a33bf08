export interface Point {
  x: number
  y: number
}

interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

const GAP = 8

/** Where something of this size may float: at the wished place, or straight below all that it would lie over there. */
export function floatPlace(wished: Point, size: { width: number; height: number }, keepClear: readonly Box[]): Point {
  const { x } = wished
  // From the top: whatever gives way to one may come to lie over the next.
  const y = [...keepClear]
    .sort((a, b) => a.top - b.top)
    .reduce((top, box) => {
      const isBeside = x >= box.right || x + size.width <= box.left
      const isClear = isBeside || top >= box.bottom || top + size.height <= box.top
      return isClear ? top : box.bottom + GAP
    }, wished.y)
  return { x, y }
}
