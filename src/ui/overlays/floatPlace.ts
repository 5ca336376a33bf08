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

/**
 * The position of a floating element: `wished`, or straight below all boxes of `keepClear` that it would cover there.
 */
export function floatPlace(wished: Point, size: { width: number; height: number }, keepClear: readonly Box[]): Point {
  const { x } = wished
  // Sorted from the top, because an element that moves below one box may then cover the next one.
  const y = [...keepClear]
    .sort((a, b) => a.top - b.top)
    .reduce((top, box) => {
      const isBeside = x >= box.right || x + size.width <= box.left
      const isClear = isBeside || top >= box.bottom || top + size.height <= box.top
      return isClear ? top : box.bottom + GAP
    }, wished.y)
  return { x, y }
}
